/*
 * Asks for a new backup password twice and hands it to onSubmit once it's long enough and both
 * entries match. The outer component owns isBusy, because it has to ignore attempts to close the
 * dialog during a submission. Form owns the typed text and the error, which are gone as soon as it
 * unmounts.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { PasswordField } from "@/security/PasswordField";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";
import { AUTO_BACKUP_MIN_PASSWORD_LENGTH } from "../backup/autoBackupKey";

type Props = {
  visible: boolean;
  onClose: () => void;
  /** If this fails, the dialog stays open and shows the error. */
  onSubmit: (password: string) => Promise<void>;
};

export function BackupPasswordModal({ visible, onClose, onSubmit }: Props) {
  const { t } = useTranslation("wallet");
  const [isBusy, setIsBusy] = useState(false);
  // Used for the back action and for presses outside. The form's cancel button calls onClose
  // directly and is disabled while busy.
  const close = () => {
    if (!isBusy) onClose();
  };
  return (
    <Dialog
      visible={visible}
      label={t("icloudBackup.setBackupPasswordTitle")}
      onBack={close}
      onPressOutside={close}
    >
      {/* Mounted each time the dialog opens, so that nothing typed is kept after it closes. */}
      {visible && <Form {...{ isBusy, setIsBusy, onClose, onSubmit }} />}
    </Dialog>
  );
}

type FormProps = Omit<Props, "visible"> & {
  isBusy: boolean;
  setIsBusy: (isBusy: boolean) => void;
};

function Form({ isBusy, setIsBusy, onClose, onSubmit }: FormProps) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const [password, setPassword] = useState("");
  const [confirmation, setConfirmation] = useState("");
  const [error, setError] = useState<string>();
  // Length and equality aren't part of this, so the button stays enabled and submit can explain
  // what's wrong.
  const canSubmit = password !== "" && confirmation !== "" && !isBusy;

  const submit = async () => {
    // The keyboard can submit from the second field even while the button is disabled.
    if (!canSubmit) return;
    const count = AUTO_BACKUP_MIN_PASSWORD_LENGTH;
    // Checked before equality, so two different short entries are reported as too short.
    if (password.length < count)
      return setError(t("icloudBackup.backupPasswordTooShort", { count }));
    if (password !== confirmation) return setError(t("icloudBackup.backupPasswordMismatch"));
    setIsBusy(true);
    setError(undefined);
    try {
      await onSubmit(password);
      // Reached only if onSubmit succeeded. After a failure the typed passwords stay, and the user
      // can try again.
      onClose();
    } catch {
      setError(t("icloudBackup.backupPasswordFailed"));
    } finally {
      // isBusy lives in the parent and outlasts this form. Without the reset, the dialog would
      // open with disabled fields next time and couldn't be closed.
      setIsBusy(false);
    }
  };
  return (
    <View style={styles.form}>
      <Text role="heading" variant="h3" style={{ color: colorScheme.lightestGray }}>
        {t("icloudBackup.setBackupPasswordTitle")}
      </Text>
      <Text variant="body">{t("icloudBackup.setBackupPasswordDescription")}</Text>
      <PasswordField
        placeholder={t("icloudBackup.backupPassword")}
        autoComplete="new-password"
        editable={!isBusy}
        value={password}
        onChangeText={setPassword}
      />
      <PasswordField
        placeholder={t("icloudBackup.confirmBackupPassword")}
        autoComplete="new-password"
        editable={!isBusy}
        value={confirmation}
        onChangeText={setConfirmation}
        onSubmitEditing={submit}
      />
      {error && <FieldMessage>{error}</FieldMessage>}
      <Button disabled={!canSubmit} loading={isBusy} onPress={submit}>
        {t("common:confirm")}
      </Button>
      <Button color="ghost" disabled={isBusy} onPress={onClose}>
        {t("common:cancel")}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create({ form: { gap: 12 } });
