import {
  createNativeStackNavigator,
  type NativeStackNavigationOptions,
} from "@react-navigation/native-stack";
import { useEffect, useState } from "react";
import { useAfterPaint } from "@/base/async/useAfterPaint";
import { useColorMode } from "@/base/settings/useColorMode";
import { paletteOf } from "@/base/theme/palette";
import { useApiKey } from "@/chain/node/useApiKey";
import { useTranslation } from "@/i18n/useTranslation";
import { ConfirmModalProvider } from "@/ui/confirm/ConfirmModalProvider";
import { HeaderBackButton } from "@/ui/header/HeaderBackButton";
import { headerStyle, headerTint, headerTitleStyle } from "@/ui/header/headerStyle";
import { useEnterKey } from "@/ui/keyboard/useEnterKey";
import { navigationRef } from "@/ui/navigationRef";
import { trackAppearance } from "@/ui/navigation/appearedScreens";
import type { RouteOf } from "@/ui/navigation/route";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { LazyComponent } from "../LazyComponent";
import { CoveredScreen } from "./CoveredScreen";
import { appRoutes, type AppRoutes } from "./routes";
import { useAddressBar } from "./useAddressBar";
import { useScreenFocus } from "./useScreenFocus";

const Stack = createNativeStackNavigator<AppRoutes>();
const NAMES = Object.keys(appRoutes) as (keyof AppRoutes)[];

const loadNotices = async () => (await import("../notices/StackNotices")).StackNotices;

/** All screens of the app, and the jobs and dialogs that live as long as they do. */
export function AppStack() {
  useApiKey();
  useAddressBar();
  useScreenFocus();
  useEnterKey();
  useResetWithoutAccount();
  const { t } = useTranslation();
  const { colorMode: appMode } = useColorMode();
  const [first] = useState<keyof AppRoutes>(() => (currentAccount() ? "home" : "setUpAccount"));

  const optionsOf = (name: keyof AppRoutes, params: object = {}): NativeStackNavigationOptions => {
    const route: RouteOf = appRoutes[name];
    const { title, colorMode = appMode, hasWayBack = true, staysLive = false } = route;
    const own = route.options?.(params);
    const tint = headerTint[colorMode];
    return {
      headerShown: title !== undefined,
      headerLeft: ({ canGoBack }) =>
        canGoBack && hasWayBack ? <HeaderBackButton tintColor={tint} /> : null,
      headerBackVisible: false,
      headerTintColor: tint,
      headerTitleStyle: headerTitleStyle[colorMode],
      headerStyle: headerStyle[colorMode],
      contentStyle: { backgroundColor: paletteOf[colorMode].background },
      gestureEnabled: hasWayBack,
      freezeOnBlur: !staysLive,
      ...own,
      title: own?.title ?? (title && t(title)),
    };
  };

  return (
    <ConfirmModalProvider>
      <Stack.Navigator
        initialRouteName={first}
        screenListeners={trackAppearance}
        screenLayout={({ route, children }) => (
          <CoveredScreen staysLive={appRoutes[route.name].staysLive}>{children}</CoveredScreen>
        )}
        screenOptions={{ headerTitleAlign: "center", headerShadowVisible: false }}
      >
        {NAMES.map((name) => (
          <Stack.Screen
            key={name}
            name={name}
            component={appRoutes[name].component}
            options={({ route }) => optionsOf(name, route.params)}
          />
        ))}
      </Stack.Navigator>
      <LazyComponent load={loadNotices} mayStart={useAfterPaint(true)} />
    </ConfirmModalProvider>
  );
}

/**
 * Closes all screens when the current account is gone and no other takes its place. This happens before React renders
 * again, so that no screen ever renders without an account.
 */
const useResetWithoutAccount = (): void =>
  useEffect(() => {
    let hadAccount = currentAccount() !== undefined;
    return useUserStore.subscribe(() => {
      const hasAccount = currentAccount() !== undefined;
      if (hadAccount && !hasAccount && navigationRef.isReady()) {
        navigationRef.resetRoot({ routes: [{ name: "setUpAccount" }] });
      }
      hadAccount = hasAccount;
    });
  }, []);
