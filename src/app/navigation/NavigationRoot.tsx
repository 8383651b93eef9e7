import { NavigationContainer } from "@react-navigation/native";
import { useState, type ReactNode } from "react";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { addressBar } from "@/platform/addressBar";
import { systemBack } from "@/platform/systemBack";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { goBackOneScreen, navigationRef } from "@/ui/navigationRef";
import { checkAccountNeedsUpgrade } from "@/user/accounts/needsUpgrade";
import { currentAccount } from "@/user/accounts/useUserStore";
import { routesAt } from "./urls";
import { navigationTheme } from "./navigationTheme";

// Registered before any screen can listen, so that it's called last: dialogs, and screens that must not be left, come
// first.
systemBack.onBack(goBackOneScreen);

function createInitialState() {
  const account = currentAccount();
  // Without an account, the app always starts by setting one up.
  if (!account) return undefined;
  // If the account must be upgraded before it can be used, start on the wallet tab, which opens the upgrade.
  const path = checkAccountNeedsUpgrade(account) ? "/wallet" : addressBar.path();
  return { routes: routesAt(path) };
}

type Props = { onReady: () => void; children: ReactNode };

/** Keeps track of the open screens. At startup, it restores them from the browser's address. */
export function NavigationRoot({ onReady, children }: Props) {
  const { t } = useTranslation("common");
  const { colorMode } = useColorMode();
  const [initialState] = useState(createInitialState);
  const isLocked = useAppLockStore((state) => state.isLocked);
  return (
    <NavigationContainer
      ref={navigationRef}
      onReady={onReady}
      theme={navigationTheme[colorMode]}
      initialState={initialState}
      documentTitle={{
        // The title shows in the browser's tab and history. While locked, it must not name the screen underneath.
        formatter: (options) =>
          [!isLocked && options?.title, t("appName")].filter(Boolean).join(" – "),
      }}
      navigationInChildEnabled
    >
      {children}
    </NavigationContainer>
  );
}
