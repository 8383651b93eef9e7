import { useFocusEffect, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useCallback, useLayoutEffect } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { WalletPicture } from "@/ui/brand/WalletPicture";
import { AccountActionButton } from "@/ui/buttons/AccountActionButton";
import { Button } from "@/ui/buttons/Button";
import { SettingsButton } from "@/ui/header/SettingsButton";
import { CreateAccountIcon, ImportAccountIcon } from "@/ui/icons/accountIcons";
import { Languages } from "@/ui/language/Languages";
import { RADIUS, SCREEN_PADDING, STEP_COLUMN, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useUserStore } from "@/user/accounts/useUserStore";
import type { AccountRoutes } from "./routes";
import { useOpenWallet } from "./useOpenWallet";

/** Where users create or import an account, whether it's their first or another one. */
export function SetupAccount() {
  const { isAddNewAccount = false } =
    useRoute<RouteProp<AccountRoutes, "setUpAccount">>().params ?? {};
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const hasLanguage = useAppSettingsStore((state) => state.isIntroductionLangSetup);
  useLeaveWithAccount(isAddNewAccount);
  useLayoutEffect(() => {
    navigation.setOptions({
      headerRight: ({ tintColor = "" }: { tintColor?: string }) => (
        <SettingsButton color={tintColor} />
      ),
    });
  }, [navigation]);
  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingBottom: insets.bottom + 16 }]}>
      <Text role="heading" style={[styles.heading, { color: colorScheme.lightestGray }]}>
        {isAddNewAccount ? t("addNewAccount") : `${t("welcomeTo")}\n${t("appName")}`}
      </Text>
      <View style={styles.picture}>
        <WalletPicture size={240} />
      </View>
      {hasLanguage ? <SetupOptions isAddNewAccount={isAddNewAccount} /> : <ChooseLanguage />}
    </ScrollView>
  );
}

/** Users who already have an account only need this screen to add another one. */
function useLeaveWithAccount(isAddNewAccount: boolean): void {
  const hasAccount = useCurrentAccount() !== undefined;
  const openWallet = useOpenWallet();
  useFocusEffect(
    useCallback(() => {
      if (hasAccount && !isAddNewAccount) openWallet();
    }, [hasAccount, isAddNewAccount, openWallet]),
  );
}

function ChooseLanguage() {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  return (
    <>
      <View style={[styles.language, { borderColor: colorScheme.inputBorder }]}>
        <Languages />
      </View>
      <Button
        onPress={() => useAppSettingsStore.getState().setIsIntroductionLangSetup(true)}
        style={styles.next}
      >
        {t("next")}
      </Button>
    </>
  );
}

function SetupOptions({ isAddNewAccount }: { isAddNewAccount: boolean }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const open = (route: "createAccount" | "importAccount") => () => {
    if (useUserStore.getState().passcode) navigation.navigate(route);
    else navigation.navigate("setPasscode", { redirectScreen: route });
  };
  return (
    <>
      <AccountActionButton
        icon={<CreateAccountIcon />}
        text={t(isAddNewAccount ? "welcome.createNewAccount" : "welcome.doNotHaveAnAccount")}
        subText={t("welcome.createNewAccount")}
        isAddNewAccount={isAddNewAccount}
        onPress={open("createAccount")}
      />
      <AccountActionButton
        icon={<ImportAccountIcon />}
        text={t(isAddNewAccount ? "welcome.ImportAccount" : "welcome.alreadyHaveAnAccount")}
        subText={t("welcome.ImportAccount")}
        isAddNewAccount={isAddNewAccount}
        onPress={open("importAccount")}
      />
      {isAddNewAccount && navigation.canGoBack() && (
        <Pressable
          role="button"
          onPress={() => navigation.goBack()}
          style={({ pressed }) => [styles.back, pressed && styles.pressed]}
        >
          <Text style={[styles.backText, { color: colorScheme.lightBlue }]}>
            {t("common:back")}
          </Text>
        </Pressable>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    ...STEP_COLUMN,
    paddingTop: 16,
    paddingHorizontal: SCREEN_PADDING,
    gap: 16,
  },
  heading: {
    fontFamily: "SpaceGrotesk_Bold",
    fontSize: 28,
    lineHeight: 36,
    textAlign: "center",
  },
  picture: { flexGrow: 1, alignItems: "center", justifyContent: "center" },
  language: { borderWidth: 1, borderRadius: RADIUS.control },
  next: { minHeight: 48 },
  back: { minHeight: TOUCH_SIZE, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.6 },
  backText: { fontFamily: "Manrope_500", fontSize: 16, lineHeight: 22 },
});
