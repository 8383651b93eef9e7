import { useState } from "react";
import { StyleSheet } from "react-native";
import { useCountdown } from "@/base/async/useCountdown";
import { useTranslation } from "@/i18n/useTranslation";
import { CountdownButton } from "@/ui/buttons/CountdownButton";

type Props = {
  /** Emails the code. Unless this rejects, the user must wait before requesting another one. */
  onRequest: () => Promise<unknown>;
  disabled: boolean;
};

const RESEND_DELAY_SECONDS = 60;

export function VerificationCodeButton({ onRequest, disabled }: Props) {
  const { t } = useTranslation("mining");
  const { seconds, start } = useCountdown();
  const [isBusy, setIsBusy] = useState(false);
  const requestCode = async () => {
    setIsBusy(true);
    try {
      await onRequest();
      start(RESEND_DELAY_SECONDS);
    } finally {
      setIsBusy(false);
    }
  };
  return (
    <CountdownButton
      seconds={seconds}
      caption={t("register.getCode")}
      restingCaption={t("register.resendIn", { seconds })}
      loading={isBusy}
      disabled={disabled}
      onPress={requestCode}
      style={styles.button}
    />
  );
}

const styles = StyleSheet.create({ button: { flexShrink: 1 } });
