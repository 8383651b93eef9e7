import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { Text } from "@/ui/text/Text";
import { generateTotpSecret } from "../../verify/totp";
import { turnOffAuthenticator } from "../../verify/turnOffFactor";
import { useTwoFactorStore } from "../../verify/useTwoFactorStore";
import { AuthenticatorSetup } from "./AuthenticatorSetup";
import { FactorCard } from "./FactorCard";

/** `guard` runs a change after the user has been verified. */
export function AuthenticatorCard({ guard }: { guard: (change: () => void) => void }) {
  const { t } = useTranslation("settings");
  const confirm = useConfirm();
  const isOn = useTwoFactorStore((state) => state.totpEnabled);
  const hasPasskey = useTwoFactorStore((state) => state.crossDeviceEnabled);
  /** The secret of a setup in progress. It's stored only after a code has shown that the authenticator app has it. */
  const [secret, setSecret] = useState<string>();
  const isBeingSetUp = !isOn && secret !== undefined;

  const turnOff = async () => {
    const isSure = await confirm({
      title: t("twoFactor.authenticator.turnOffTitle"),
      message: t(
        hasPasskey
          ? "twoFactor.authenticator.turnOffLeavesPasskey"
          : "twoFactor.authenticator.turnOffBody",
      ),
      confirmText: t("twoFactor.authenticator.turnOffCta"),
      cancelText: t("common:cancel"),
      destructive: true,
    });
    if (isSure) guard(() => void turnOffAuthenticator());
  };

  const status = isOn
    ? ({ tone: "success", text: t("twoFactor.pill.enabled") } as const)
    : isBeingSetUp
      ? ({ tone: "accent", text: t("twoFactor.pill.inProgress") } as const)
      : ({ tone: "neutral", text: t("twoFactor.pill.disabled") } as const);
  return (
    <FactorCard
      icon="key"
      title={t("twoFactor.authenticator.title")}
      status={status}
      hints={isOn || isBeingSetUp ? [] : [t("twoFactor.authenticator.cardHint")]}
    >
      {isOn && (
        <>
          <Text variant="body">{t("twoFactor.authenticator.description")}</Text>
          <OutlinedButton frame="neutral" onPress={turnOff}>
            {t("twoFactor.authenticator.turnOff")}
          </OutlinedButton>
        </>
      )}
      {isBeingSetUp && (
        <AuthenticatorSetup secret={secret} onEnabled={() => setSecret(undefined)} />
      )}
      {!isOn && !isBeingSetUp && (
        <Button onPress={() => guard(() => setSecret(generateTotpSecret()))}>
          {t("twoFactor.authenticator.setUp")}
        </Button>
      )}
    </FactorCard>
  );
}
