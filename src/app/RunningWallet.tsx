import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { initialWindowMetrics, SafeAreaProvider } from "react-native-safe-area-context";
import { useSSLPinning, useSSLPinningErrorListener } from "@/base/http/keyPinning";
import { setDependencies } from "@/base/dependencies/dependencies";
import { sanitizeLegacyLogsOnce } from "@/base/log/legacyLogs";
import { QueryProvider } from "@/base/query/QueryProvider";
import { useAppSettingsStore, useAreTextsSettled } from "@/base/settings/useAppSettingsStore";
import { AppColors } from "@/base/theme/palette";
import { systemSplash } from "@/platform/systemSplash";
import { LockScreenWrapper } from "@/security/lock/LockScreenWrapper";
import { useSecureVaultBootstrap } from "@/security/vault/useSecureVaultBootstrap";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { GradientFill } from "@/ui/gradient/GradientFill";
import { nativeDriver } from "@/ui/motion/nativeDriver";
import { ErrorBoundary } from "@/ui/navigation/ErrorBoundary";
import { ToastHost } from "@/ui/toast/ToastHost";
import { setOrderPlugins } from "@/chain/payment/confirm/orderPlugin";
import { setAccountListeners } from "@/user/accounts/accountListeners";
import { useUpdateNetworkMode } from "@/user/accounts/useUpdateNetworkMode";
import { ACCOUNT_LISTENERS } from "./accountListeners";
import { Prerendered } from "./Prerendered";
import { LazyComponent } from "./LazyComponent";
import { DEPENDENCIES } from "./dependencies";
import { LazyBackgroundJobs } from "./LazyBackgroundJobs";
import { AppStack } from "./navigation/AppStack";
import { Introduction } from "./navigation/introduction/Introduction";
import { NavigationRoot } from "./navigation/NavigationRoot";
import { usePreloadFirstScreen } from "./navigation/usePreloadFirstScreen";
import { ORDER_PLUGINS } from "./orderPlugins";
import { useSavedStateStatus } from "./savedState";
import { SplashAnimation } from "./SplashAnimation";
import { StatusBarWrapper } from "./StatusBarWrapper";
import { StorageNotice } from "./StorageNotice";
import { useBiometricProbe } from "./useBiometricProbe";
import { useLoadFontsAndSplashScreen } from "./useLoadFontsAndSplashScreen";
import { usePassIntroduction } from "./usePassIntroduction";
import { usePaymentDeepLinks } from "./usePaymentDeepLinks";
import { useServerConfigSync } from "./useServerConfigSync";
import { useWalletConnectLinks } from "./useWalletConnectLinks";

setAccountListeners(ACCOUNT_LISTENERS);
setOrderPlugins(ORDER_PLUGINS);
setDependencies(DEPENDENCIES);

/** The running wallet: its screens, and its jobs, which don't wait for the splash to end. */
export function RunningWallet() {
  useSSLPinning();
  useSSLPinningErrorListener();
  useServerConfigSync();
  const [areFontsLoaded, fontError, isSplashOver] = useLoadFontsAndSplashScreen();
  usePassIntroduction();
  useUpdateNetworkMode();
  useSecureVaultBootstrap();
  useEffect(() => void sanitizeLegacyLogsOnce(), []);
  useWalletConnectLinks();
  const openPendingLink = usePaymentDeepLinks();
  useBiometricProbe();

  const areFontsSettled = areFontsLoaded || fontError !== undefined;
  const areTextsSettled = useAreTextsSettled();
  const savedState = useSavedStateStatus();
  const isVaultReady = useVaultStore((state) => state.isReady);
  const isFirstScreenThere = usePreloadFirstScreen(
    areFontsSettled && savedState === "ready" && isVaultReady,
  );

  const isComplete = areFontsSettled && areTextsSettled && savedState !== "loading";
  const isReady = isComplete && savedState === "ready" && isVaultReady;
  const renderCover = () => {
    if (!isComplete || !isSplashOver) return SPLASH;
    if (savedState !== "ready") return <StorageNotice />;
    return isReady ? null : SPLASH;
  };
  return (
    <QueryProvider>
      {/* Without these metrics, a phone shows an empty screen until it has measured its safe areas. */}
      <SafeAreaProvider initialMetrics={initialWindowMetrics}>
        <ErrorBoundary>
          <LazyBackgroundJobs mayStart={isFirstScreenThere} />
          {renderCover()}
          {isReady && (isSplashOver || isFirstScreenThere) && (
            <Prerendered isInView={isSplashOver}>
              <Screens onReady={openPendingLink} mayNoticesStart={isFirstScreenThere} />
            </Prerendered>
          )}
        </ErrorBoundary>
        <ToastHost />
      </SafeAreaProvider>
    </QueryProvider>
  );
}

function Splash() {
  const [opacity] = useState(() => new Animated.Value(systemSplash.hasMark ? 1 : 0.1));
  useEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: 1,
      duration: 1500,
      useNativeDriver: nativeDriver,
    });
    fade.start();
    return () => fade.stop();
  }, [opacity]);
  return (
    <View testID="splash" style={styles.behindSplash}>
      <Animated.View style={[styles.splash, { opacity }]}>
        <GradientFill colors={[AppColors.gradientKelvStart, AppColors.gradientKelvEnd]} />
        <SplashAnimation />
      </Animated.View>
    </View>
  );
}

/** A constant element, so that the splash doesn't rerender while startup continues behind it. */
const SPLASH = <Splash />;

const loadNotices = async () => (await import("./notices/Notices")).Notices;

type ScreensProps = { onReady: () => void; mayNoticesStart: boolean };

function Screens({ onReady, mayNoticesStart }: ScreensProps) {
  const isIntroduced = useAppSettingsStore((state) => state.isFinishStepIntroduction);

  return (
    <NavigationRoot onReady={onReady}>
      <ErrorBoundary>
        <LockScreenWrapper>
          {isIntroduced ? (
            <StatusBarWrapper>
              <AppStack />
            </StatusBarWrapper>
          ) : (
            <Introduction />
          )}
          <LazyComponent load={loadNotices} mayStart={mayNoticesStart} />
        </LockScreenWrapper>
      </ErrorBoundary>
    </NavigationRoot>
  );
}

const styles = StyleSheet.create({
  behindSplash: { flex: 1, backgroundColor: AppColors.black },
  splash: { flex: 1, alignItems: "center", justifyContent: "center" },
});
