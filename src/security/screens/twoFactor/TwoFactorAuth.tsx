import {
  StackActions,
  useNavigation,
  usePreventRemove,
  useRoute,
  type RouteProp,
} from "@react-navigation/native";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { PAGE_COLUMN, RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { isCrossDevicePasskeySupported } from "../../verify/crossDevicePasskey";
import { useTransactionVerification } from "../../verify/useTransactionVerification";
import { selectIsTwoFactorEnabled, useTwoFactorStore } from "../../verify/useTwoFactorStore";
import type { SecurityRoutes } from "../routes";
import { AuthenticatorCard } from "./AuthenticatorCard";
import { PasskeyCard } from "./PasskeyCard";

type Routes = RouteProp<SecurityRoutes, "enableTwoFactor" | "twoFactorSettings">;

/** Adds and removes second factors. Opened from the settings, or offered right after the passcode was set. */
export function TwoFactorAuth() {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const isOnboarding = useRoute<Routes>().name === "enableTwoFactor";
  const finish = useOnboardingEnd(isOnboarding);
  const hasFactor = useTwoFactorStore(selectIsTwoFactorEnabled);
  const hasPasskey = useTwoFactorStore((state) => state.crossDeviceEnabled);
  const [isPasskeyOffered] = useState(isCrossDevicePasskeySupported);
  const showsPasskey = isPasskeyOffered || hasPasskey;

  const pending = useRef<() => void>(undefined);
  const { requestVerification, verificationModal } = useTransactionVerification(
    () => {
      const change = pending.current;
      pending.current = undefined;
      change?.();
    },
    { alwaysRequire: true },
  );
  const guard = (change: () => void) => {
    // The user has just set the passcode, so there's no need to ask for it.
    if (isOnboarding) return change();
    pending.current = change;
    requestVerification();
  };

  const { formScroll, keyboardHeight } = useFormScroll();
  const strong = { color: colorScheme.lightestGray };
  return (
    <>
      <ScrollView
        {...formScroll}
        contentContainerStyle={[
          styles.page,
          { paddingBottom: 16 + (keyboardHeight || insets.bottom) },
        ]}
      >
        {isOnboarding && (
          <Text role="heading" variant="h2" style={strong}>
            {t("twoFactor.onboarding.heading")}
          </Text>
        )}
        <Text variant="body">{t("twoFactor.intro")}</Text>
        <AuthenticatorCard guard={guard} />
        {showsPasskey && <PasskeyCard guard={guard} />}
        <View style={[styles.recovery, { backgroundColor: colorScheme.bgYellowTransparent }]}>
          <LineIcon name="alertCircle" size={20} color={colorScheme.warningText} />
          <View style={styles.words}>
            <Text variant="h3" style={{ color: colorScheme.warningText }}>
              {t("twoFactor.recoveryTitle")}
            </Text>
            <Text variant="body" style={strong}>
              {t(
                showsPasskey
                  ? "twoFactor.recoveryWarning"
                  : "twoFactor.recoveryWarningAuthenticatorOnly",
              )}
            </Text>
          </View>
        </View>
      </ScrollView>
      {isOnboarding && hasFactor && (
        <View style={[styles.footer, { paddingBottom: insets.bottom + 16 }]}>
          <Button onPress={finish}>{t("common:continue")}</Button>
        </View>
      )}
      {verificationModal}
    </>
  );
}

/** During account setup, any way of leaving this screen continues the setup without coming back here. */
function useOnboardingEnd(isOnboarding: boolean): () => void {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const next = useRoute<Routes>().params?.redirectScreen;
  const [isLeaving, setIsLeaving] = useState(false);
  const finish = () => setIsLeaving(true);

  usePreventRemove(isOnboarding && next !== undefined && !isLeaving, finish);
  useEffect(() => {
    if (isLeaving && next) navigation.dispatch(StackActions.replace(next));
  }, [isLeaving, next, navigation]);

  useLayoutEffect(() => {
    if (!isOnboarding) return;
    navigation.setOptions({
      headerRight: () => (
        <Pressable
          role="button"
          onPress={() => setIsLeaving(true)}
          style={({ pressed }) => [styles.skip, pressed && styles.pressed]}
        >
          <Text allowFontScaling={false} variant="button" style={{ color: colorScheme.lightBlue }}>
            {t("skip")}
          </Text>
        </Pressable>
      ),
    });
  }, [isOnboarding, navigation, colorScheme, t]);
  return finish;
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: 16, gap: 16 },
  recovery: { flexDirection: "row", gap: 10, padding: 16, borderRadius: RADIUS.card },
  words: { flex: 1, gap: 4 },
  footer: { ...PAGE_COLUMN, paddingHorizontal: 16, paddingTop: 12 },
  skip: { minWidth: TOUCH_SIZE, minHeight: TOUCH_SIZE, justifyContent: "center" },
  pressed: { opacity: 0.6 },
});
