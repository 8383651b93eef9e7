/*
 * Builds the settings page of the wallet that the route's `source` stands for. That one value
 * selects the tile groups, the address in the head block, the sheet for switching accounts, and
 * whether the danger zone can appear. The backup and bridge actions are handed to the tile groups
 * as callbacks, and what they open is rendered beside the scroll view. The account and network
 * sheets are opened by modal name from the blocks inside the page.
 */
import {
  useFocusEffect,
  useIsFocused,
  useNavigation,
  useRoute,
  type RouteProp,
} from "@react-navigation/native";
import { useCallback } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { SelectAccountModal } from "@/chain/accounts/switcher/SelectAccountModal";
import { useTranslation } from "@/i18n/useTranslation";
import { VexaSelectAccountModal } from "@/layer2/setup/VexaSelectAccountModal";
import { OtherAssetsSelectAccountModal } from "@/otherassets/setup/OtherAssetsSelectAccountModal";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import type { UserAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import {
  useOtherAssetsAccount,
  useOtherAssetsAddress,
} from "@/user/otherAssets/useOtherAssetsStore";
import { revokeBackupAccess } from "@/security/backupPermission";
import { parseSource, type SettingsSource } from "../settingsSource";
import { KelvBridgeFlow } from "./KelvBridgeFlow";
import { NetworkSettingModal } from "./NetworkSettingModal";
import type { SettingsRoutes } from "./routes";
import { SettingsAccountBlock } from "./SettingsAccountBlock";
import { SettingsDangerZone } from "./SettingsDangerZone";
import { SettingsEmptyAccount } from "./SettingsEmptyAccount";
import { SettingsGridSection, SettingsGridTile } from "./SettingsGrid";
import { useBackupGate } from "./useBackupGate";
import { useSettingsGroups } from "./useSettingsGroups";

/** Each wallet has its own sheet for switching accounts. */
const SWITCHERS = {
  norvane: { name: MODAL_NAMES.SELECT_ACCOUNT, sheet: <SelectAccountModal /> },
  vexa: { name: MODAL_NAMES.SELECT_VEXA_ACCOUNT, sheet: <VexaSelectAccountModal /> },
  other: {
    name: MODAL_NAMES.SELECT_OTHER_ASSETS_ACCOUNT,
    sheet: <OtherAssetsSelectAccountModal />,
  },
};

/** The settings of one wallet: the current account, and links to everything else. */
export function Settings() {
  const { t } = useTranslation();
  const { bottom } = useSafeAreaInsets();
  const source = parseSource(useRoute<RouteProp<SettingsRoutes, "settingsPage">>().params?.source);
  const account = useCurrentAccount();
  const isFocused = useIsFocused();
  // Both results are needed: `openBackup` starts the backup from a tile, and `lock` must be
  // rendered below, since it is the gate's own piece of the page.
  const { openBackup, lock } = useBackupGate(source);
  // The bridge flow is mounted only while this is on, so opening it again starts over with a new
  // permission request.
  const [isBridging, { on: openBridge, off: closeBridge }] = useModalToggle();
  const groups = useSettingsGroups(source, { onBackup: openBackup, onBridge: openBridge });
  // If a backup screen's code couldn't be loaded, its one-time permission is still unused. Revoke it.
  useFocusEffect(useCallback(() => revokeBackupAccess(), []));

  // The sheets open by a shared name, so they're mounted only while this screen has focus.
  // Otherwise, a settings page that stays mounted under another screen could open its own copy of
  // a sheet. In the groups, `key` is taken out of each tile before the spread because React wants
  // keys passed directly.
  return (
    <>
      <ScrollView
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.page, { paddingBottom: bottom + 16 }]}
      >
        {account ? <AccountBlock account={account} source={source} /> : <SettingsEmptyAccount />}
        {groups.map(({ key, title, tiles }, index) => (
          <SettingsGridSection key={key} title={t(title)} divided={index > 0}>
            {tiles.map(({ key: tileKey, label, ...tile }) => (
              <SettingsGridTile key={tileKey} label={t(label)} {...tile} />
            ))}
          </SettingsGridSection>
        ))}
        {source === "norvane" && account && <SettingsDangerZone account={account} />}
      </ScrollView>
      {lock}
      {isBridging && <KelvBridgeFlow onClose={closeBridge} />}
      {isFocused && (
        <>
          <NetworkSettingModal />
          {SWITCHERS[source].sheet}
        </>
      )}
    </>
  );
}

/**
 * The hooks here need an account's name, so `Settings` mounts this only if there is an account.
 */
function AccountBlock({ account, source }: { account: UserAccount; source: SettingsSource }) {
  // A missing short address becomes an empty string, as a missing Vexa account's address does
  // below. `SettingsAccountBlock` then leaves the address out.
  const { name, shortAddress = "" } = account;
  const { open } = useModal(SWITCHERS[source].name);
  const vexaAddress = useVexaAccount(name)?.address ?? "";
  const ethereumAddress = useOtherAssetsAddress(name, "ethereum");
  const hasOtherAssets = useOtherAssetsAccount(name) !== undefined;
  const navigation = useNavigation();
  const openReceive = () => navigation.navigate("otherAssetsReceive");
  // The link to the address list needs both the "other" wallet and an existing account in it. In
  // other cases, no handler is passed, and the block falls back to the plain address.
  const hasList = source === "other" && hasOtherAssets;
  // Hooks can't be called conditionally, so the addresses of all three wallets are read on each
  // render, and `source` then picks one. With "vexa", the lookup gives `vexaAddress`.
  return (
    <SettingsAccountBlock
      accountName={name}
      address={{ norvane: shortAddress, vexa: vexaAddress, other: ethereumAddress }[source]}
      onSwitchAccount={open}
      onPressAddresses={hasList ? openReceive : undefined}
    />
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
});
