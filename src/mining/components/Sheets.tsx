import type { ReactNode } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { RADIUS, SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { Text } from "@/ui/text/Text";
import type { UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { getEligibleMiningWalletAccounts } from "../profile/eligibleWallets";
import { truncateAddress } from "./format";
import { miningColors } from "./miningColors";

type PickerRow = {
  key: string;
  name: string;
  address: string;
  isSelected: boolean;
  choose: () => void;
};
type SheetProps = {
  visible: boolean;
  onClose: () => void;
  title: string;
  rows: readonly PickerRow[];
  emptyText?: string;
  /** Below the list. */
  children?: ReactNode;
};

/** Lets the user pick from a list of names with their wallet addresses. */
function PickSheet({ visible, onClose, title, rows, emptyText, children }: SheetProps) {
  const { colorMode, colorScheme } = useColorMode();
  const { accent, line } = miningColors[colorMode];
  const [scrollOffset, listScroll] = useSheetScroll();
  return (
    <BottomSheetDrawer
      visible={visible}
      label={title}
      onClose={onClose}
      contentScrollOffsetRef={scrollOffset}
      backgroundStyle={styles.sheet}
    >
      <View style={[styles.handle, { backgroundColor: line }]} />
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <ScrollView {...listScroll} bounces={false} style={styles.list}>
        {rows.length === 0 && (
          <Text variant="body" style={styles.empty}>
            {emptyText}
          </Text>
        )}
        {rows.map(({ key, name, address, isSelected, choose }) => (
          <Pressable
            key={key}
            role="radio"
            aria-checked={isSelected}
            onPress={choose}
            {...pressOnSpace(choose)}
            style={({ pressed }) => [
              styles.row,
              { borderColor: isSelected ? accent : line },
              isSelected && styles.selected,
              pressed && styles.pressed,
            ]}
          >
            <Text style={[styles.name, { color: colorScheme.lightestGray }]}>{name}</Text>
            <Text style={styles.address}>{truncateAddress(address)}</Text>
          </Pressable>
        ))}
      </ScrollView>
      {children}
    </BottomSheetDrawer>
  );
}

type SwitcherProps = {
  visible: boolean;
  onClose: () => void;
  profiles: readonly { id?: string; name: string; walletAddress: string }[];
  selectedId: string;
  onSelect: (id: string) => void;
  onCreate: () => void;
};

export function ProfileSwitcherSheet({ profiles, selectedId, ...rest }: SwitcherProps) {
  const { t } = useTranslation("mining");
  const { accent } = miningColors[useColorMode().colorMode];
  const { visible, onClose, onSelect, onCreate } = rest;
  return (
    <PickSheet
      visible={visible}
      onClose={onClose}
      title={t("dashboard.switchProfile")}
      rows={profiles.map(({ id = "", name, walletAddress }) => ({
        key: id,
        name,
        address: walletAddress,
        isSelected: id === selectedId,
        choose: () => onSelect(id),
      }))}
    >
      <Pressable
        role="button"
        onPress={onCreate}
        style={({ pressed }) => [styles.create, pressed && styles.pressed]}
      >
        <Text style={[styles.name, { color: accent }]}>{t("dashboard.createNewProfile")}</Text>
      </Pressable>
    </PickSheet>
  );
}

type WalletProps = {
  visible: boolean;
  onClose: () => void;
  selectedAddress: string | undefined;
  onSelect: (shortAddress: string, account: UserAccount) => void;
};

export function WalletAddressSelectorSheet({ selectedAddress, onSelect, ...rest }: WalletProps) {
  const { t } = useTranslation("mining");
  const accounts = useUserStore((state) => state.accounts);
  return (
    <PickSheet
      {...rest}
      title={t("profile.walletAddress")}
      emptyText={t("profile.noWalletAccounts")}
      rows={getEligibleMiningWalletAccounts(accounts).map((account) => {
        const { name, shortAddress = "" } = account;
        return {
          key: `${name} ${shortAddress}`,
          name,
          address: shortAddress,
          isSelected: shortAddress === selectedAddress,
          choose: () => onSelect(shortAddress, account),
        };
      })}
    />
  );
}

const styles = StyleSheet.create({
  sheet: { maxHeight: "70%" },
  handle: { alignSelf: "center", width: 40, height: 4, marginTop: 10, borderRadius: 2 },
  title: {
    paddingVertical: 14,
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 16,
    letterSpacing: 0.6,
    textAlign: "center",
    textTransform: "uppercase",
  },
  list: { flexShrink: 1 },
  empty: { padding: 24, textAlign: "center" },
  row: {
    gap: 2,
    minHeight: TOUCH_SIZE,
    marginHorizontal: SCREEN_PADDING,
    paddingVertical: 12,
    paddingHorizontal: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  selected: { borderWidth: 1, borderBottomWidth: 1, borderRadius: RADIUS.card },
  name: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 22 },
  address: { fontFamily: "IBMPlexMono", fontSize: 12, lineHeight: 16 },
  create: { minHeight: 56, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.6 },
});
