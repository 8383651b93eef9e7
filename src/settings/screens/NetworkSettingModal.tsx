/*
 * Draws the bottom sheet that lists the built-in and the user-added networks, and switches the
 * current account's network. Whether it's open is shared state under the `NETWORK_SETTINGS` name,
 * which is how `NetworkChip` opens it. The selected mode and the added networks come from the user
 * store; a choice is written back there. Adding a network leads to another screen or, at the
 * limit, opens `MaximumNetworkModal` while the sheet stays open.
 */
import { useNavigation } from "@react-navigation/native";
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { MAXIMUM_NETWORK } from "@/base/config/constants";
import {
  DEFAULT_NETWORK_MODES,
  getTextTitleTranslated,
  NETWORK_MODE_TYPE_TITLE,
  type NetworkMode,
} from "@/base/config/networkModes";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "@/ui/buttons/IconButton";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { SelectModalItem } from "@/ui/sheets/SelectModalItem";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";
import { MaximumNetworkModal } from "./MaximumNetworkModal";

/** The sheet's minimum height. On a short screen, a smaller sheet would hide the user-added networks. */
const LOWEST = 380;

/** The sheet for choosing the network, with a button for adding one. */
export function NetworkSettingModal() {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const { bottom } = useSafeAreaInsets();
  const { height } = useWindowDimensions();
  const { isOpen, close } = useModal(MODAL_NAMES.NETWORK_SETTINGS);
  const current = useCurrentAccountNetworkMode();
  const added = useUserStore((state) => state.customizedNetworks);
  const navigation = useNavigation();
  const [isFull, full] = useModalToggle();
  // The two values belong together: `listScroll` goes on the list, and `scrollOffset` tells the
  // drawer how far that list has been scrolled.
  const [scrollOffset, listScroll] = useSheetScroll();
  const strong = colorScheme.lightestGray;

  // Pressing the current network still closes the sheet; just the store update is skipped.
  const choose = (mode: NetworkMode) => {
    close();
    // Choosing the current network again must not change the current account.
    if (mode !== current) useUserStore.getState().changeCurrentAccountNetworkMode(mode);
  };
  const add = () => {
    // `>=` also covers a list that is already longer than the limit. The early return leaves the
    // sheet open beneath the notice.
    if (added.length >= MAXIMUM_NETWORK) return full.on();
    // The sheet's open state is shared and doesn't end with navigation, so it's closed before
    // leaving.
    close();
    navigation.navigate("addANewNetwork");
  };

  // The mode is both the React key and the value compared with `current`. For an added network,
  // its name is used as the mode, so names must be unique among the added networks: two equal ones
  // would share a key and both be compared as the same choice.
  const row = (mode: NetworkMode, label: string, icon: ReactNode) => (
    <SelectModalItem
      key={mode}
      value={mode}
      currentSelected={current}
      onPress={() => choose(mode)}
      icon={icon}
    >
      {label}
    </SelectModalItem>
  );

  // The sheet takes 45% of the window height or `LOWEST`, whichever is more. At a height of 800,
  // 380 is 47.5%, so that is used; at 1000 it would be just 38%, so the sheet gets 45%, or 450.
  return (
    <BottomSheetDrawer
      visible={isOpen}
      label={t("network")}
      onClose={close}
      snapPoints={[`${Math.max(45, (LOWEST / height) * 100)}%`]}
      contentScrollOffsetRef={scrollOffset}
    >
      <BottomSheetModalHeader title={t("network")} onPressActionButton={close} />
      <ScrollView role="radiogroup" style={styles.list} {...listScroll}>
        <SectionTitle title={NETWORK_MODE_TYPE_TITLE.DEFAULT} />
        {DEFAULT_NETWORK_MODES.map(({ value, label }) =>
          row(value, label, <LineIcon name="norvane" size={24} color={colorScheme.primary} />),
        )}
        <SectionTitle title={NETWORK_MODE_TYPE_TITLE.CUSTOMIZED} />
        {added.map(({ name }) =>
          row(name, name, <LineIcon name="globe" size={24} color={strong} />),
        )}
        {added.length === 0 && (
          <Text variant="body" style={styles.none}>
            {t("customizedNetworksEmpty")}
          </Text>
        )}
      </ScrollView>
      <View
        style={[
          styles.foot,
          { paddingBottom: bottom + 8, borderTopColor: colorScheme.modalDivider },
        ]}
      >
        <IconButton
          color="ghost"
          IconLeft={() => <LineIcon name="plus" size={20} color={strong} />}
          onPress={add}
          style={styles.add}
          textStyle={{ color: strong }}
        >
          {t("addNewNetwork")}
        </IconButton>
      </View>
      <MaximumNetworkModal visible={isFull} onPressCancel={full.off} />
    </BottomSheetDrawer>
  );
}

/**
 * `title` is one of the `NETWORK_MODE_TYPE_TITLE` values and not display text. It's first mapped
 * to a translation key, which is then looked up in the "settings" texts.
 */
function SectionTitle({ title }: { title: string }) {
  const { t } = useTranslation("settings");
  return (
    <Text role="heading" variant="caption" style={styles.title}>
      {t(getTextTitleTranslated(title))}
    </Text>
  );
}

/**
 * The list takes the height that's left and scrolls within it, so the button for adding a network
 * stays visible below.
 */
const styles = StyleSheet.create({
  list: { flex: 1 },
  title: { paddingTop: 16, paddingBottom: 8, paddingHorizontal: 24, textTransform: "uppercase" },
  none: { paddingVertical: 8, paddingHorizontal: 24 },
  foot: { borderTopWidth: StyleSheet.hairlineWidth },
  add: { justifyContent: "flex-start", paddingHorizontal: 24, borderRadius: 0 },
});
