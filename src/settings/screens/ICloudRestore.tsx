import { useNavigation, usePreventRemove } from "@react-navigation/native";
import { useCallback, useEffect, useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { messageOf } from "@/base/errors/messageOf";
import { useColorMode } from "@/base/settings/useColorMode";
import { openDerivedWallets } from "@/chain/accounts/setup/activationSteps";
import type { PathIn } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { PasswordField } from "@/security/PasswordField";
import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { PAGE_COLUMN, RADIUS, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import {
  currentAccount,
  useCurrentAccountNetworkMode,
  useUserStore,
} from "@/user/accounts/useUserStore";
import { resumeAutoBackup, suspendAutoBackup } from "../backup/autoBackup";
import {
  inspectAllBackups,
  isCloudAvailable,
  readAutoBackup,
  readBackup,
  type BackupInspection,
  type BackupInspections,
} from "../backup/backupFiles";
import { restoreBackup, type RestoreOutcome } from "../backup/restoreBackup";
import { BackupCard, FolderNotice, showToast, useBackupTime } from "./backupComponents";

const RESTORE_MAX_PASSWORD_ATTEMPTS = 5;
const RESTORE_LOCK_MS = 60_000;

type Source = "auto" | "manual";
type ErrorKey = PathIn<"wallet">;

const ERRORS: Partial<Record<string, ErrorKey>> = {
  PASSWORD_REQUIRED: "icloudBackup.backupPasswordRequired",
  DECRYPT_FAILED: "icloudBackup.wrongPassword",
  BACKUP_NOT_FOUND: "icloudBackup.stillLooking",
};

function useSources() {
  const networkMode = useCurrentAccountNetworkMode();
  const [isLoading, setIsLoading] = useState(true);
  const [isAvailable, setIsAvailable] = useState(false);
  const [sources, setSources] = useState<BackupInspections>();
  const [selected, select] = useState<Source>();
  const [round, setRound] = useState(0);
  useEffect(() => {
    let isCurrent = true;
    const lookUp = async () => {
      setIsLoading(true);
      const available = await isCloudAvailable();
      const found = available ? await inspectAllBackups(networkMode) : undefined;
      if (!isCurrent) return;
      setIsAvailable(available);
      setSources(found);
      select(found?.auto.exists ? "auto" : found?.manual.exists ? "manual" : undefined);
      setIsLoading(false);
    };
    void lookUp();
    return () => {
      isCurrent = false;
    };
  }, [networkMode, round]);
  const retry = useCallback(() => setRound((last) => last + 1), []);
  return { networkMode, isLoading, isAvailable, sources, selected, select, retry };
}

export function ICloudRestore() {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const paddingBottom = useBottomCtaPadding();
  const { formScroll, keyboardHeight } = useFormScroll();
  const found = useSources();
  const { networkMode, isLoading, isAvailable, sources, selected, select, retry } = found;
  const [password, setPassword] = useState("");
  const [isBusy, setIsBusy] = useState(false);
  const [progress, setProgress] = useState<{ current: number; total: number }>();
  const [wrongAttempts, setWrongAttempts] = useState(0);
  const [errorKey, setErrorKey] = useState<ErrorKey>();
  const unlocking = useDelayedCall();
  const isLocked = wrongAttempts >= RESTORE_MAX_PASSWORD_ATTEMPTS;

  useEffect(() => {
    suspendAutoBackup();
    return resumeAutoBackup;
  }, []);

  // The screen can't be left during a restore, so `exit` only takes effect once the restore has ended.
  const [exit, setExit] = useState<"back" | "home">();
  usePreventRemove(isBusy, () => undefined);
  useEffect(() => {
    if (isBusy) return;
    if (exit === "back") navigation.goBack();
    if (exit === "home") navigation.reset({ index: 0, routes: [{ name: "home" }] });
  }, [exit, isBusy, navigation]);

  const finish = async (outcome: RestoreOutcome, hadCurrent: boolean) => {
    const { firstRestored, skipped, failed, contactsSaved, haveContactsFailed } = outcome;
    const contactsLine =
      contactsSaved > 0
        ? t("icloudBackup.restoreContactsMerged", { count: contactsSaved })
        : undefined;
    const next = firstRestored?.name ?? (hadCurrent ? undefined : skipped[0]);
    if (next !== undefined) useUserStore.getState().setCurrentAccount(next);
    if (firstRestored) await openDerivedWallets(firstRestored);

    if (haveContactsFailed) setErrorKey("icloudBackup.restoreFailed");
    if (failed.length > 0) {
      const name = failed.join(", ");
      return showToast("error", t("icloudBackup.restoreSingleFailed", { name }), contactsLine);
    }
    if (haveContactsFailed) return undefined;
    const [first] = skipped;
    if (firstRestored) {
      const { name } = firstRestored;
      showToast("success", t("icloudBackup.restoreSingleSuccess", { name }), contactsLine);
    } else if (first !== undefined) {
      showToast("success", t("icloudBackup.restoreAlreadyExists", { name: first }), contactsLine);
    } else if (contactsLine) showToast("success", contactsLine);
    return setExit(hadCurrent || next === undefined ? "back" : "home");
  };

  const fail = (reason: unknown) => {
    const code = messageOf(reason);
    setErrorKey(ERRORS[code] ?? "icloudBackup.restoreFailed");
    if (code !== "DECRYPT_FAILED") return;
    setWrongAttempts(wrongAttempts + 1);
    if (wrongAttempts + 1 < RESTORE_MAX_PASSWORD_ATTEMPTS) return;
    setErrorKey("icloudBackup.tooManyAttempts");
    unlocking.start(() => {
      setWrongAttempts(0);
      setErrorKey(undefined);
    }, RESTORE_LOCK_MS);
  };

  const runRestore = async () => {
    if (!selected) return;
    setIsBusy(true);
    setErrorKey(undefined);
    setProgress(undefined);
    try {
      const given = sources?.[selected].encrypted ? password : null;
      const payload = await (selected === "auto"
        ? readAutoBackup(networkMode, given)
        : readBackup(given, networkMode));
      const hadCurrent = currentAccount() !== undefined;
      await finish(await restoreBackup(payload, setProgress), hadCurrent);
    } catch (error) {
      fail(error);
    } finally {
      setIsBusy(false);
      setProgress(undefined);
      setPassword("");
    }
  };
  const { requestVerification, verificationModal } = useTransactionVerification(runRestore, {
    alwaysRequire: true,
  });

  const strong = { color: colorScheme.lightestGray };
  if (isBusy && progress) {
    return (
      <View accessibilityLiveRegion="polite" style={styles.middle}>
        <LineIcon name="cloudDownload" size={56} color={colorScheme.primary} />
        <LoadingIndicator size="large" />
        <Text role="heading" variant="h3" style={strong}>
          {t("icloudBackup.restoringTitle")}
        </Text>
        <Text variant="body" style={styles.centred}>
          {`${t("icloudBackup.restoreProgress", progress)}\n${t("icloudBackup.restoreKeepOpen")}`}
        </Text>
      </View>
    );
  }
  if (isLoading && !isBusy) {
    return (
      <View style={styles.middle}>
        <LoadingIndicator size="large" />
      </View>
    );
  }
  if (!isAvailable) {
    return (
      <View style={[styles.middle, { paddingBottom }]}>
        <FolderNotice />
        <Text variant="body" style={styles.centred}>
          {t("icloudBackup.noICloud")}
        </Text>
        <Button color="ghost" onPress={retry}>
          {t("icloudBackup.retry")}
        </Button>
      </View>
    );
  }
  const existing = (["auto", "manual"] as const).filter((source) => sources?.[source].exists);
  const needsPassword = !!selected && !!sources?.[selected].encrypted;
  const isDisabled = isBusy || isLocked || !selected || (needsPassword && password === "");
  const bottom = Math.max(paddingBottom, keyboardHeight + 12);
  return (
    <>
      <ScrollView {...formScroll} contentContainerStyle={[styles.page, { paddingBottom: bottom }]}>
        <FolderNotice />
        {existing.length === 0 ? (
          <BackupCard>
            <Text variant="h3" style={strong}>
              {t("icloudBackup.noBackupFound")}
            </Text>
            <Text variant="body">{t("icloudBackup.stillLooking")}</Text>
          </BackupCard>
        ) : (
          <>
            <Text role="heading" variant="h3" style={strong}>
              {t("icloudBackup.chooseSource")}
            </Text>
            <View role="radiogroup" style={styles.sources}>
              {existing.map((source) => (
                <SourceCard
                  key={source}
                  source={source}
                  file={sources![source]}
                  isSelected={source === selected}
                  onPress={() => select(source)}
                />
              ))}
            </View>
            {needsPassword && (
              <View>
                <Text style={[fieldStyle.label, fieldStyle.above, strong]}>
                  {t("icloudBackup.backupPassword")}
                </Text>
                <PasswordField
                  placeholder={t("icloudBackup.backupPassword")}
                  editable={!isLocked && !isBusy}
                  value={password}
                  onChangeText={setPassword}
                />
              </View>
            )}
            {errorKey && <FieldMessage>{t(errorKey)}</FieldMessage>}
            <Button
              color={isDisabled ? "dark" : "primary"}
              disabled={isDisabled}
              onPress={requestVerification}
            >
              {t(isBusy ? "icloudBackup.downloading" : "icloudBackup.restore")}
            </Button>
          </>
        )}
      </ScrollView>
      {verificationModal}
    </>
  );
}

type SourceProps = {
  source: Source;
  file: BackupInspection;
  isSelected: boolean;
  onPress: () => void;
};

function SourceCard({ source, file, isSelected, onPress }: SourceProps) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const timeOf = useBackupTime();
  return (
    <Pressable
      role="radio"
      aria-checked={isSelected}
      onPress={onPress}
      {...pressOnSpace(onPress)}
      style={({ pressed }) => [
        styles.source,
        { borderColor: isSelected ? colorScheme.primary : colorScheme.modalDivider },
        pressed && styles.pressed,
      ]}
    >
      <Text variant="h3" style={{ color: colorScheme.lightestGray }}>
        {t(source === "auto" ? "icloudBackup.sourceAuto" : "icloudBackup.sourceManual")}
      </Text>
      {file.createdAt && (
        <Text variant="body">{t("icloudBackup.lastBackup", { date: timeOf(file.createdAt) })}</Text>
      )}
      <Text variant="caption">
        {t(
          file.encrypted
            ? "icloudBackup.sourceManualEncrypted"
            : "icloudBackup.noPasswordBackupNote",
        )}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  middle: {
    ...PAGE_COLUMN,
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 16,
    padding: 24,
  },
  centred: { textAlign: "center" },
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
  sources: { gap: 12 },
  source: { gap: 4, padding: 16, borderWidth: 1, borderRadius: RADIUS.card },
  pressed: { opacity: 0.6 },
});
