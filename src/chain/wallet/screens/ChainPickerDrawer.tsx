/*
 * Shows an address in a bottom sheet with one button per chain and reports the chain that the user
 * presses. The rows are computed once when the module loads, from the wallet's table of supported
 * assets, with Vexa put in front. A ref lets a single choice through per opening and is reset when
 * the sheet is shown again. The component navigates nowhere and keeps no selection: what follows a
 * choice is up to the parent.
 */
import { useRef } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import {
  isEvmNetwork,
  OTHER_ASSETS_NETWORKS,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { useColorMode } from "@/base/settings/useColorMode";
import type { QrChain } from "@/contacts/scanning/evmPaymentUri";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { drawerColors, drawerStyle } from "@/ui/summary/drawerStyle";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";

/**
 * A choice calls onSelect but not onClose, so a parent that wants the sheet gone after a choice
 * has to clear visible in onSelect as well.
 */
type Props = {
  visible: boolean;
  address: string;
  onSelect: (chain: QrChain) => void;
  onClose: () => void;
};

/**
 * The chain doubles as the React key of its row, so each may appear only once. A network that is
 * added to the supported assets and passes the filter below gets its row without a change here.
 */
const ROWS: { chain: QrChain; caption: string; symbol: string }[] = [
  { chain: "vexa", caption: "Vexa", symbol: "VEXA" },
  ...SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.flatMap(({ network, symbol, standard }) => {
    // An empty array makes flatMap skip the entry without leaving a gap. The network test also
    // narrows the type, so that the service name below fits QrChain.
    if (!isEvmNetwork(network) || standard !== "") return [];
    // The row shows the network's name but reports its service name, which is the form that
    // sendRouteOn takes for a chain.
    const { serviceName: chain, name: caption } = OTHER_ASSETS_NETWORKS[network];
    return [{ chain, caption, symbol }];
  }),
];

/** Lets the user pick the chain of an address that's valid on several. */
export function ChainPickerDrawer({ visible, address, onSelect, onClose }: Props) {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  // The height that the system reserves at the bottom edge. It is added to the fixed 24, so with
  // an inset of 34 the content ends 58 above the edge, and the last row can be scrolled clear of
  // it.
  const { bottom } = useSafeAreaInsets();
  const { ground, line, faint } = summaryColors[colorMode];
  const strong = { color: colorScheme.lightestGray };
  const title = t("scanRouting.chainPickerTitle");
  // Pressing twice in quick succession counts as one choice.
  const hasChosen = useRef(false);
  const choose = (chain: QrChain) => {
    if (hasChosen.current) return;
    // Set before onSelect runs, so that the choice is already closed while the parent reacts to
    // it.
    hasChosen.current = true;
    onSelect(chain);
  };
  // onShow opens the choice again. The ref outlives the closing of the sheet as long as this
  // component stays mounted, so without the reset every press after the first opening would be
  // ignored.
  return (
    <BottomSheetDrawer
      visible={visible}
      label={title}
      onClose={onClose}
      onShow={() => (hasChosen.current = false)}
    >
      <ScrollView contentContainerStyle={[drawerStyle.content, { paddingBottom: bottom + 24 }]}>
        <View style={[drawerStyle.grabber, { backgroundColor: drawerColors[colorMode].grabber }]} />
        <Text role="heading" style={[drawerStyle.title, strong]}>
          {title}
        </Text>
        <View style={styles.choice}>
          <Text style={[styles.subtitle, { color: faint }]}>
            {t("scanRouting.chainPickerSubtitle")}
          </Text>
          <Text variant="mono" style={[styles.address, strong]}>
            {truncateWalletAddress(address, 12, 10)}
          </Text>
          <View style={[styles.warning, { backgroundColor: colorScheme.bgYellowTransparent }]}>
            <LineIcon name="alert" size={20} color={colorScheme.warningText} />
            <Text variant="caption" style={[styles.warningText, strong]}>
              {t("scanRouting.chainPickerWarning")}
            </Text>
          </View>
          {ROWS.map(({ chain, caption, symbol }) => (
            <Pressable
              key={chain}
              role="button"
              aria-label={caption}
              onPress={() => choose(chain)}
              style={({ pressed }) => [
                styles.row,
                { backgroundColor: ground, borderColor: line },
                pressed && styles.pressed,
              ]}
            >
              <TokenIcon symbol={symbol} size={32} />
              <Text style={[styles.caption, strong]}>{caption}</Text>
              <LineIcon name="chevronRight" size={18} color={colorScheme.grayPrimary} />
            </Pressable>
          ))}
        </View>
      </ScrollView>
    </BottomSheetDrawer>
  );
}

/**
 * The flexible texts take up the width that the icons leave: the warning wraps beside its icon,
 * and the caption pushes the chevron to the right edge. Rows have a minimum height instead of a
 * fixed one, so they can grow with larger text.
 */
const styles = StyleSheet.create({
  choice: { gap: 12 },
  subtitle: { fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20, textAlign: "center" },
  address: { textAlign: "center" },
  warning: { flexDirection: "row", gap: 10, padding: 12, borderRadius: RADIUS.card },
  warningText: { flex: 1 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  caption: { flex: 1, fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 22 },
  pressed: { opacity: 0.6 },
});
