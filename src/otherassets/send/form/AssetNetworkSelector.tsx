import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { Dimensions, Pressable, ScrollView, StyleSheet, View } from "react-native";
import {
  OTHER_ASSETS_NETWORKS,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { AssetIcon } from "../../assets/AssetIcon";
import { useIsBalanceKnown } from "../../balances/useAreBalancesKnown";
import { StandardChip } from "../../home/AssetsItems";
import { useOtherAssetsPrices } from "../../queries/useOtherAssetsPrices";
import { buildOtherAssetPickerRows, type OtherAssetPickerRow } from "./assetPickerRows";

export const ASSET_PICKER_MAX_HEIGHT = Math.round(Dimensions.get("window").height * 0.6);
/** The list opens after this many ms, so that the form appears first. */
const AUTO_OPEN_MS = 400;

type Choice = { network: OtherAssetsNetwork | undefined; assetSymbol: string | undefined };
type Props = Choice & {
  /** If no asset is selected, the list opens automatically, but only once, with this network's assets first. */
  autoOpenNetwork?: OtherAssetsNetwork;
  onChange: (network: OtherAssetsNetwork, symbol: string) => void;
  /** The user can't change the asset. */
  disabled?: boolean;
};

export function AssetNetworkSelector({
  network,
  assetSymbol,
  autoOpenNetwork,
  onChange,
  disabled = false,
}: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorMode, colorScheme } = useColorMode();
  const [isOpen, setIsOpen] = useState(false);
  // Fetched before the list opens, so that it doesn't jump.
  const prices = useOtherAssetsPrices(true);
  const { ground, line } = summaryColors[colorMode];
  const chosen = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (option) => option.network === network && option.symbol === assetSymbol,
  );

  const [canAutoOpen, setCanAutoOpen] = useState(true);
  const shouldAutoOpen = !!autoOpenNetwork && !assetSymbol;
  const autoOpen = useEffectEvent(() => setIsOpen(true));
  useEffect(() => {
    if (!shouldAutoOpen || !canAutoOpen) return undefined;
    const timer = setTimeout(autoOpen, AUTO_OPEN_MS);
    return () => {
      clearTimeout(timer);
      setCanAutoOpen(false);
    };
  }, [shouldAutoOpen, canAutoOpen]);

  const title = chosen
    ? `${chosen.symbol} · ${OTHER_ASSETS_NETWORKS[chosen.network].shortName}`
    : t("assetPlaceholder");
  return (
    <View>
      <Pressable
        role="button"
        aria-label={title}
        disabled={disabled}
        onPress={() => setIsOpen(true)}
        style={({ pressed }) => [
          styles.control,
          { backgroundColor: ground, borderColor: line },
          pressed && styles.pressed,
        ]}
      >
        {chosen ? (
          <AssetIcon asset={chosen.id} network={chosen.network} size={32} />
        ) : (
          <View style={styles.noIcon} />
        )}
        <Text numberOfLines={2} style={[styles.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
        {!disabled && <LineIcon name="chevronDown" size={18} color={colorScheme.grayPrimary} />}
      </Pressable>
      {isOpen && (
        <Picker
          network={network}
          assetSymbol={assetSymbol}
          firstNetwork={shouldAutoOpen ? autoOpenNetwork : undefined}
          prices={prices}
          onClose={() => setIsOpen(false)}
          onChange={onChange}
        />
      )}
    </View>
  );
}

type PickerProps = Choice &
  Pick<Props, "onChange"> & {
    firstNetwork: OtherAssetsNetwork | undefined;
    prices: Record<string, number>;
    onClose: () => void;
  };

function Picker({ network, assetSymbol, firstNetwork, prices, onClose, onChange }: PickerProps) {
  const { t } = useTranslation("otherAssets");
  const [scrolled, listScroll] = useSheetScroll();
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const account = useOtherAssetsAccount(accountName);
  const isBalanceKnown = useIsBalanceKnown({ accountName, networkMode });
  const rows = useMemo(() => {
    const held = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.map((option) => [
      option.id,
      account?.networks[option.network]?.assets[option.id],
    ]);
    return buildOtherAssetPickerRows(
      SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
      Object.fromEntries(held) as Parameters<typeof buildOtherAssetPickerRows>[1],
      prices,
      firstNetwork,
    );
  }, [account, prices, firstNetwork]);
  const title = t("send.selectAsset");
  return (
    <BottomSheetDrawer
      visible
      label={title}
      maxDynamicContentSize={ASSET_PICKER_MAX_HEIGHT}
      onClose={onClose}
      contentScrollOffsetRef={scrolled}
    >
      <BottomSheetModalHeader title={title} />
      <ScrollView bounces={false} {...listScroll} contentContainerStyle={styles.list}>
        {rows.map((row) => {
          const { id, network: ofRow, symbol } = row.option;
          return (
            <PickerRow
              key={id}
              row={row}
              isKnown={isBalanceKnown(id)}
              isChosen={ofRow === network && symbol === assetSymbol}
              onPress={() => {
                onChange(ofRow, symbol);
                onClose();
              }}
            />
          );
        })}
      </ScrollView>
    </BottomSheetDrawer>
  );
}

type RowProps = {
  row: OtherAssetPickerRow;
  /** Whether the balance has been read. */
  isKnown: boolean;
  isChosen: boolean;
  onPress: () => void;
};

function PickerRow({ row, isKnown, isChosen, onPress }: RowProps) {
  const { option, amountText, priceText, usdText } = row;
  const { id, symbol, network, standard } = option;
  const { colorScheme } = useColorMode();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const strong = { color: colorScheme.lightestGray };
  return (
    <Pressable
      role="button"
      aria-label={`${symbol} ${OTHER_ASSETS_NETWORKS[network].shortName}`}
      // Screen readers announce `selected` on phones, `pressed` in browsers.
      accessibilityState={{ selected: isChosen }}
      aria-pressed={isChosen}
      onPress={onPress}
      style={({ pressed }) => [styles.row, isChosen && styles.chosen, pressed && styles.pressed]}
    >
      <AssetIcon asset={id} network={network} size={28} />
      <View aria-hidden style={styles.texts}>
        <View style={styles.line}>
          <View style={styles.name}>
            <Text numberOfLines={1} style={[styles.symbol, strong]}>
              {symbol}
            </Text>
            {standard !== "" && <StandardChip standard={standard} />}
          </View>
          <Text style={[styles.symbol, styles.end, strong]}>
            {isKnown ? maskValue(amountText, isHidden) : "—"}
          </Text>
        </View>
        <View style={styles.line}>
          <Text style={styles.second}>{priceText}</Text>
          <Text style={[styles.second, styles.end]}>{isKnown && maskValue(usdText, isHidden)}</Text>
        </View>
      </View>
      <View style={styles.check}>
        {isChosen && <LineIcon name="check" size={20} color={colorScheme.primary} />}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  control: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  noIcon: { width: 32, height: 32 },
  title: { flex: 1, fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 24 },
  list: { padding: 12, gap: 4 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderRadius: RADIUS.card,
  },
  chosen: { backgroundColor: AppColors.bgBlueTransparent },
  texts: { flex: 1, gap: 2 },
  // An amount that doesn't fit on the line wraps. If it were cut off, it would look like a smaller one.
  line: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 8 },
  end: { marginLeft: "auto" },
  name: { flexDirection: "row", alignItems: "center", gap: 6 },
  symbol: { flexShrink: 1, fontFamily: "SpaceGrotesk_600", fontSize: 15, lineHeight: 20 },
  second: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 18 },
  check: { width: 24, alignItems: "center" },
  pressed: { opacity: 0.6 },
});
