import { useFocusEffect, useNavigation } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import {
  DEFAULT_NETWORK_MODE,
  getTextNetworkMode,
  type NetworkMode,
} from "@/base/config/networkModes";
import { useColorMode } from "@/base/settings/useColorMode";
import type { PathIn } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { Button } from "@/ui/buttons/Button";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Switch } from "@/ui/fields/Switch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";
import { accountNetworkMode } from "@/user/accounts/account";
import {
  AUTO_BACKUP_ERROR_NO_ICLOUD,
  AUTO_BACKUP_ERROR_PASSWORD_REQUIRED,
  runAutoBackupNow,
  scheduleAutoBackup,
} from "../backup/autoBackup";
import { hasCachedAutoBackupKey, setAutoBackupPassword } from "../backup/autoBackupKey";
import {
  deleteBackup,
  inspectAllBackups,
  isCloudAvailable,
  type BackupInspections,
} from "../backup/backupFiles";
import { backupAccountKey, isDaz } from "../backup/backupRecords";
import {
  isAccountAutoBackedUp,
  useICloudBackupStore,
  type AutoBackupState,
} from "../backup/useICloudBackupStore";
import { BackupCard, FolderNotice, showToast, useBackupTime } from "./backupComponents";
import { BackupPasswordModal } from "./BackupPasswordModal";

const INSPECT_TIMEOUT_MS = 8000;

const ERRORS: Partial<Record<string, PathIn<"wallet">>> = {
  [AUTO_BACKUP_ERROR_NO_ICLOUD]: "icloudBackup.autoBackupErrorNoICloud",
  [AUTO_BACKUP_ERROR_PASSWORD_REQUIRED]: "icloudBackup.autoBackupErrorPasswordRequired",
};

/** The cloud backups for this network mode, checked each time the screen comes into view. */
function useCloudCheck(networkMode: NetworkMode) {
  const [isLoading, setIsLoading] = useState(true);
  const [isAvailable, setIsAvailable] = useState(false);
  const [files, setFiles] = useState<BackupInspections>();
  const [hasKey, setHasKey] = useState(false);

  const inspect = useCallback(
    async (isCurrent: () => boolean) => {
      const available = await isCloudAvailable();
      if (!isCurrent()) return;
      setIsAvailable(available);
      if (available) {
        const [found, hasCachedKey] = await Promise.all([
          inspectAllBackups(networkMode, INSPECT_TIMEOUT_MS),
          hasCachedAutoBackupKey(),
        ]);
        if (!isCurrent()) return;
        setFiles(found);
        setHasKey(hasCachedKey);
        const { autoBackups, autoBackupEnabled } = useICloudBackupStore.getState();
        if (!found.auto.exists && autoBackups[networkMode] && autoBackupEnabled) {
          scheduleAutoBackup();
        }
      }
      setIsLoading(false);
    },
    [networkMode],
  );
  useFocusEffect(
    useCallback(() => {
      let isCurrent = true;
      void inspect(() => isCurrent);
      return () => {
        isCurrent = false;
      };
    }, [inspect]),
  );
  const recheck = () => inspect(() => true);
  return { isLoading, isAvailable, files, hasKey, setHasKey, recheck };
}

export function ICloudBackup() {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const confirm = useConfirm();
  const paddingBottom = useBottomCtaPadding();
  const networkMode = useCurrentAccountNetworkMode();
  const { isLoading, isAvailable, files, hasKey, setHasKey, recheck } = useCloudCheck(networkMode);
  const { backups, autoBackups, autoBackupEnabled, ...store } = useICloudBackupStore();
  const { accounts } = useUserStore();
  const networkAccounts = accounts.filter(
    (account) => isDaz(account) && accountNetworkMode(account) === networkMode,
  );
  const auto = autoBackups[networkMode];
  const [isSyncing, setIsSyncing] = useState(false);
  const [isSettingPassword, { on: openPassword, off: closePassword }] = useModalToggle();

  const press = async () => {
    if (!autoBackupEnabled) {
      if (!hasKey) return openPassword();
      store.setAutoBackupEnabled(true);
      return scheduleAutoBackup();
    }
    const isConfirmed = await confirm({
      title: t("icloudBackup.turnOff"),
      message: t("icloudBackup.turnOffAutoConfirm"),
      confirmText: t("icloudBackup.turnOff"),
      cancelText: t("common:cancel"),
      destructive: true,
    });
    if (isConfirmed) store.setAutoBackupEnabled(false);
    return undefined;
  };
  const submitPassword = async (password: string) => {
    await setAutoBackupPassword(password);
    setHasKey(true);
    store.setAutoBackupEnabled(true);
    scheduleAutoBackup();
  };
  const sync = async () => {
    setIsSyncing(true);
    const hasWritten = await runAutoBackupNow().catch(() => false);
    setIsSyncing(false);
    if (hasWritten) showToast("success", t("icloudBackup.backupSuccess"));
    else showToast("error", t("icloudBackup.backupFailed"));
  };

  const remove = async () => {
    try {
      await deleteBackup(networkMode);
      store.setAutoBackupEnabled(false);
      store.clearNetworkBackup(networkMode);
      store.clearAutoBackupState(networkMode);
    } catch {
      showToast("error", t("icloudBackup.deleteFailed"));
    }
    // Check again in any case: some files may be gone, one shared with other networks may still be there, or the cloud
    // may be unreachable.
    await recheck();
  };
  const { requestVerification, verificationModal } = useTransactionVerification(remove, {
    alwaysRequire: true,
  });
  const askToRemove = async () => {
    const isConfirmed = await confirm({
      title: t("icloudBackup.deleteBackup"),
      message: t("icloudBackup.deleteConfirm"),
      confirmText: t("icloudBackup.deleteBackup"),
      cancelText: t("common:cancel"),
      destructive: true,
    });
    if (isConfirmed) requestVerification();
  };

  if (isLoading) {
    return (
      <View style={styles.loading}>
        <LoadingIndicator size="large" />
      </View>
    );
  }
  const strong = { color: colorScheme.lightestGray };
  const canSync = autoBackupEnabled && hasKey && networkAccounts.length > 0 && !isSyncing;
  const hasBackup =
    !!auto?.lastBackupAt || !!backups[networkMode] || files?.auto.exists || files?.manual.exists;
  return (
    <>
      <ScrollView contentContainerStyle={[styles.page, { paddingBottom }]}>
        <FolderNotice />
        <BackupCard>
          <View style={styles.row}>
            <LineIcon name="cloudUpload" size={24} color={colorScheme.primary} />
            <Text variant="h3" style={[styles.title, strong]}>
              {t("icloudBackup.autoBackupTitle")}
            </Text>
            <Switch
              accessibilityLabel={t("icloudBackup.autoBackupTitle")}
              toggle={autoBackupEnabled}
              setToggle={() => void press()}
            />
          </View>
          <Text variant="body">{t("icloudBackup.autoBackupDescription")}</Text>
          <FieldMessage>{t("icloudBackup.autoBackupMnemonicWarning")}</FieldMessage>
          {networkMode !== DEFAULT_NETWORK_MODE.MAIN_NET && (
            <Text variant="caption" style={{ color: colorScheme.warningText }}>
              {getTextNetworkMode(networkMode)}
            </Text>
          )}
        </BackupCard>
        {!isAvailable && <BalanceNotice tone="warning" message={t("icloudBackup.noICloud")} />}
        {isAvailable && (
          <>
            {files?.auto.exists && !files.auto.encrypted && (
              <BalanceNotice
                tone="warning"
                message={t("icloudBackup.legacyPlaintextBackupWarning")}
              />
            )}
            {hasKey ? (
              <Text variant="caption">{t("icloudBackup.autoBackupEncryptedNote")}</Text>
            ) : (
              <BackupCard>
                <Text variant="body">{t("icloudBackup.backupPasswordRequired")}</Text>
                <Button onPress={openPassword}>{t("icloudBackup.setBackupPassword")}</Button>
              </BackupCard>
            )}
            {!autoBackupEnabled && (
              <BackupCard>
                <Text variant="body">{t("icloudBackup.autoBackupOff")}</Text>
              </BackupCard>
            )}
            {autoBackupEnabled && networkAccounts.length === 0 && (
              <View style={styles.none}>
                <LineIcon name="cloudUpload" size={56} color={colorScheme.grayPrimary} />
                <Text variant="body" style={styles.centred}>
                  {t("icloudBackup.noAccountToBackup")}
                </Text>
              </View>
            )}
            {autoBackupEnabled && networkAccounts.length > 0 && (
              <LastBackup
                auto={auto}
                names={networkAccounts
                  .filter((account) =>
                    isAccountAutoBackedUp(autoBackups, networkMode, backupAccountKey(account)),
                  )
                  .map(({ name }) => name)}
              />
            )}
            {files?.manual.exists && files.manual.encrypted && (
              <Text variant="caption">{t("icloudBackup.manualBackupExistsNote")}</Text>
            )}
            <Button
              color={canSync ? "primary" : "dark"}
              disabled={!canSync}
              loading={isSyncing}
              onPress={sync}
            >
              {t("icloudBackup.backUpNow")}
            </Button>
            {hasBackup && (
              <>
                <Button color="danger" onPress={askToRemove}>
                  {t("icloudBackup.deleteBackup")}
                </Button>
                <Button
                  color="ghost"
                  role="link"
                  textStyle={{ color: colorScheme.primary }}
                  onPress={() => navigation.navigate("icloudRestore")}
                >
                  {`${t("icloudBackup.restoreEntry")} →`}
                </Button>
              </>
            )}
          </>
        )}
      </ScrollView>
      <BackupPasswordModal
        visible={isSettingPassword}
        onClose={closePassword}
        onSubmit={submitPassword}
      />
      {verificationModal}
    </>
  );
}

/** The last automatic backup of this network, as far as this device knows. */
function LastBackup({ auto, names }: { auto: AutoBackupState | undefined; names: string[] }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const timeOf = useBackupTime();
  const strong = { color: colorScheme.lightestGray };
  const { lastBackupAt, contactCount = 0, lastError } = auto ?? {};
  return (
    <BackupCard>
      <Text variant="h3" style={strong}>
        {lastBackupAt
          ? t("icloudBackup.backedUpAt", { date: timeOf(lastBackupAt) })
          : t("icloudBackup.waitingFirstBackup")}
      </Text>
      {names.length > 0 && <Text variant="caption">{t("icloudBackup.inThisBackup")}</Text>}
      {names.map((name) => (
        <Text key={name} numberOfLines={1} style={strong}>
          {name}
        </Text>
      ))}
      {contactCount > 0 && (
        <Text variant="body">{t("icloudBackup.contactsIncluded", { count: contactCount })}</Text>
      )}
      {lastError && (
        <BalanceNotice
          tone="warning"
          message={t(ERRORS[lastError] ?? "icloudBackup.autoBackupErrorWriteFailed")}
        />
      )}
      <Text variant="caption">{t("icloudBackup.perNetworkNote")}</Text>
    </BackupCard>
  );
}

const styles = StyleSheet.create({
  loading: { flex: 1, alignItems: "center", justifyContent: "center" },
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  title: { flex: 1 },
  none: { alignItems: "center", gap: 12, padding: 16 },
  centred: { textAlign: "center" },
});
