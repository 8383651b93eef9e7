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

// Before any screen can listen, so that it is asked last: a dialog, or a screen that must not be left, comes first.
systemBack.onBack(goBackOneScreen);

function createInitialState() {
  const account = currentAccount();
  // Without an account there is only one place to begin at.
  if (!account) return undefined;
  // The wallet's tab opens the upgrade, without which the account can't be used.
  const path = checkAccountNeedsUpgrade(account) ? "/wallet" : addressBar.path();
  return { routes: routesAt(path) };
}

type Props = { onReady: () => void; children: ReactNode };

/** Holds the place of the user among the screens. */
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
        // A title stands in the browser's tab and history: under the lock it must not name the screen beneath.
        formatter: (options) =>
          [!isLocked && options?.title, t("appName")].filter(Boolean).join(" – "),
      }}
      navigationInChildEnabled
    >
      {children}
    </NavigationContainer>
  );
}
