import { useEffect, useEffectEvent, useRef, useState } from "react";
import { Keyboard, StyleSheet, useWindowDimensions, View, type TextInput } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { PASSCODE_SIZE } from "@/base/config/constants";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SvgNorvaneLogoIcon } from "@/ui/brand/SvgNorvaneLogoIcon";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useKeyboardCover } from "@/ui/keyboard/useKeyboardCover";
import { Text } from "@/ui/text/Text";
import { CodeEntry } from "../passcode/CodeEntry";
import { passcodeErrorKey } from "../passcode/passcode";
import { useCodeEntry } from "../passcode/useCodeEntry";
import { onAuthenticate, selectHasBiometrics } from "../verify/biometricConfirm";
import { BiometricsLink } from "../verify/BiometricsLink";

const FOCUS_DELAY_MS = 100;
/** Below this height, the logo makes room for the title. */
const MIN_HEIGHT_WITH_LOGO = 360;
/** Gives the user time to see that the passcode was right. */
const UNLOCK_DELAY_MS = 200;

type Props = {
  /** Called once the user has unlocked the wallet. The parent must then remove the screen. */
  onUnlock: () => void;
  /** How long the screen takes to appear. The system's prompt waits for it. */
  comesUpInMs?: number;
  /** Closes the screen without unlocking. If undefined, the user can't leave the screen. */
  onCancel?: () => void;
};

/** Asks for the passcode or the device's own authentication. Fills its parent. */
export function LockScreen({ onUnlock, comesUpInMs = 0, onCancel }: Props) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const keyboard = useKeyboardCover();
  const { height } = useWindowDimensions();
  const hasLogo = keyboard === 0 && height >= MIN_HEIGHT_WITH_LOGO;
  const hasBiometrics = useAppSettingsStore(selectHasBiometrics);
  // Even without biometrics, the system's prompt accepts the device's screen lock.
  const hasPrompt = useAppSettingsStore((state) => state.isBiometricSupport);
  const field = useRef<TextInput>(null);
  const focusing = useDelayedCall();
  const unlocking = useDelayedCall();

  const unlock = () =>
    unlocking.start(() => {
      Keyboard.dismiss();
      onUnlock();
    }, UNLOCK_DELAY_MS);
  const entry = useCodeEntry({ size: PASSCODE_SIZE, check: passcodeErrorKey, onCorrect: unlock });

  const focusField = () => focusing.start(() => field.current?.focus(), FOCUS_DELAY_MS);
  const authenticate = async () => {
    Keyboard.dismiss();
    if (await onAuthenticate()) unlock();
    else focusField();
  };

  const [hasBegun, setHasBegun] = useState(false);
  const begin = useEffectEvent(() => {
    setHasBegun(true);
    void authenticate();
  });
  const waitForDigits = useEffectEvent(focusField);
  useEffect(() => {
    if (hasBegun) return undefined;
    if (!hasBiometrics) return waitForDigits();
    const timer = setTimeout(() => begin(), comesUpInMs);
    return () => clearTimeout(timer);
  }, [hasBegun, hasBiometrics, comesUpInMs]);

  return (
    <View
      style={[
        styles.screen,
        {
          backgroundColor: colorScheme.background,
          paddingTop: insets.top,
          paddingBottom: keyboard || insets.bottom,
        },
      ]}
    >
      <View style={[styles.strip, { borderBottomColor: colorScheme.modalDivider }]}>
        <Text role="heading" variant="h3" style={{ color: colorScheme.lightestGray }}>
          {t("enterPasscode")}
        </Text>
        {onCancel && (
          <IconTouch aria-label={t("cancel")} onPress={onCancel} style={styles.close}>
            <LineIcon name="close" size={20} color={colorScheme.lightestGray} />
          </IconTouch>
        )}
      </View>
      <View style={styles.middle}>
        {hasLogo && (
          <View style={styles.mark}>
            <SvgNorvaneLogoIcon width={56} />
          </View>
        )}
        <Text variant="h2" style={[styles.heading, { color: colorScheme.lightestGray }]}>
          {t("unlockWallet")}
        </Text>
        <CodeEntry ref={field} entry={entry} label={t("enterPasscode")} autoFocus={false} />
      </View>
      <View style={styles.bottom}>{hasPrompt && <BiometricsLink onPress={authenticate} />}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  strip: { alignItems: "center", justifyContent: "center", minHeight: 56, borderBottomWidth: 1 },
  close: { position: "absolute", right: 8 },
  middle: { flex: 1, justifyContent: "center", gap: 32, paddingHorizontal: 16 },
  mark: { alignItems: "center" },
  heading: { textAlign: "center" },
  bottom: { minHeight: 64, justifyContent: "center" },
});
