import { useRef } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useCopyToast } from "@/ui/copy/useCopyToast";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { QRCodeView } from "@/ui/qr/QRCodeView";
import { Text } from "@/ui/text/Text";
import { useShownSecret } from "../../lock/shownSecret";
import { CodeEntry } from "../../passcode/CodeEntry";
import { useCodeEntry } from "../../passcode/useCodeEntry";
import { buildOtpAuthUri, TOTP_DIGITS, verifyTotp } from "../../verify/totp";
import { saveTotpSecret } from "../../verify/totpSecret";
import { useTwoFactorStore } from "../../verify/useTwoFactorStore";

type Props = { secret: string; onEnabled: () => void };

/**
 * Shows the secret for the authenticator app, and checks a code to make sure the app has it. The code field blocks
 * screenshots.
 */
export function AuthenticatorSetup({ secret, onEnabled }: Props) {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const copy = useCopyToast();
  const shown = useShownSecret(secret);
  const counter = useRef<number>(undefined);
  const entry = useCodeEntry({
    size: TOTP_DIGITS,
    keepsEdits: true,
    check: async (code) => {
      counter.current = verifyTotp(secret, code);
      if (counter.current === undefined) return "settings:twoFactor.authenticator.invalidCode";
      await saveTotpSecret(secret);
      return undefined;
    },
    onCorrect: () => {
      const { setLastAcceptedCounter, setTotpEnabled } = useTwoFactorStore.getState();
      // This must come before turning on two-factor, so that no one can use the same code for a payment.
      if (counter.current !== undefined) setLastAcceptedCounter(counter.current);
      setTotpEnabled(true);
      onEnabled();
    },
  });

  const strong = { color: colorScheme.lightestGray };
  return (
    <View style={styles.steps}>
      <Text variant="body">{t("twoFactor.authenticator.scanQr")}</Text>
      <View style={styles.tile}>
        <QRCodeView value={shown ? buildOtpAuthUri({ secret }) : ""} size={180} />
      </View>
      <Text variant="body">{t("twoFactor.authenticator.secretLabel")}</Text>
      <View style={[styles.secret, { backgroundColor: colorScheme.darkerGray }]}>
        <Text selectable variant="mono" style={[styles.groups, strong]}>
          {shown?.match(/.{1,4}/g)?.join(" ")}
        </Text>
        <IconTouch aria-label={t("common:copy")} onPress={() => copy(secret, { sensitive: true })}>
          <LineIcon name="copy" size={20} color={colorScheme.lightestGray} />
        </IconTouch>
      </View>
      <Text variant="body">{t("twoFactor.authenticator.enterCode")}</Text>
      <CodeEntry entry={entry} label={t("twoFactor.authenticator.enterCode")} autoFocus={false} />
    </View>
  );
}

const styles = StyleSheet.create({
  steps: { gap: 12 },
  tile: {
    alignSelf: "center",
    padding: 12,
    borderRadius: RADIUS.control,
    backgroundColor: "#FFFFFF",
  },
  secret: {
    flexDirection: "row",
    alignItems: "center",
    paddingLeft: 12,
    borderRadius: RADIUS.control,
  },
  groups: { flex: 1, paddingVertical: 8 },
});
