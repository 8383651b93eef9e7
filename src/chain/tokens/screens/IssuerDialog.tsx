import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";
import { useLocalConfirm } from "@/ui/confirm/useLocalConfirm";
import { Dialog } from "@/ui/layer/Dialog";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { Text } from "@/ui/text/Text";

type Props = {
  visible: boolean;
  title: string;
  /** Why the network fee can't be paid. Only the burn dialog checks this. */
  problem?: TextKey;
  canConfirm: boolean;
  isRunning: boolean;
  /** The confirmation dialog that comes before the passcode prompt. */
  question: { title: string; message: string; destructive?: boolean };
  onCancel: () => void;
  /** Called after the confirmation and the passcode. */
  onConfirmed: () => void;
  /** The form's fields. */
  children: ReactNode;
};

/** Lets an issuer enter an amount, then asks for confirmation and the passcode. */
export function IssuerDialog({
  visible,
  title,
  problem,
  canConfirm,
  isRunning,
  question,
  onCancel,
  onConfirmed,
  children,
}: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const pair = useButtonPair();
  const { confirm, confirmModal } = useLocalConfirm();
  const { requestVerification, verificationModal, isVerifying } = useTransactionVerification(
    // The user may have closed the dialog right after entering the passcode, just before this runs.
    () => visible && onConfirmed(),
    { alwaysRequire: true },
  );
  const ask = async () => {
    const buttons = { cancelText: t("common:cancel"), confirmText: t("common:confirm") };
    if (await confirm({ ...question, ...buttons })) requestVerification();
  };
  const cancel = () => {
    if (!isRunning) onCancel();
  };
  return (
    <>
      <Dialog
        visible={visible}
        label={title}
        onBack={cancel}
        contentStyle={styles.content}
        buttons={
          <View style={pair.row}>
            <OutlinedButton
              frame="neutral"
              disabled={isRunning}
              style={pair.button}
              onPress={cancel}
            >
              {t("common:cancel")}
            </OutlinedButton>
            <Button
              color={canConfirm ? "primary" : "dark"}
              disabled={!canConfirm}
              loading={isRunning || isVerifying}
              style={pair.button}
              onPress={ask}
            >
              {t("common:confirm")}
            </Button>
          </View>
        }
      >
        <Text
          role="heading"
          variant="h3"
          style={[styles.title, { color: colorScheme.lightestGray }]}
        >
          {title}
        </Text>
        {problem && <BalanceNotice tone="error" message={t(problem)} />}
        {children}
      </Dialog>
      {visible && confirmModal}
      {visible && verificationModal}
    </>
  );
}

const styles = StyleSheet.create({
  title: { textAlign: "center" },
  content: { gap: 16 },
});
