/*
 * Renders the bottom tabs of the home screen. The server configuration and the current account's
 * network mode go through `visibleTabs`, and the resulting list decides which tabs exist, which
 * one opens first and whether the bar is visible. What each tab shows comes from `TABS`, with its
 * texts translated here. Beside the tabs, a hook sends users without an account to the setup, and
 * a modal offers an app update.
 */
import { createBottomTabNavigator } from "@react-navigation/bottom-tabs";
import { useFocusEffect, useNavigation } from "@react-navigation/native";
import { useCallback } from "react";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { UpdatePromptModal } from "@/app/root/notices/storeUpdate/UpdatePromptModal";
import { useUpdatePrompt } from "@/app/root/notices/storeUpdate/useUpdatePrompt";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/chain/accounts/useUserStore";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/kit/icons/LineIcon";
import { fontStack } from "@/ui/kit/text/fontStack";
import { CoveredScreen } from "../CoveredScreen";
import { headerStyle, headerTint, headerTitleStyle } from "../header/headerStyle";
import { TABS, visibleTabs, type TabRoute } from "../tabs";

/**
 * Created once at module level: a navigator made during render would be a new component type each
 * time, so its tabs would remount and lose their state.
 */
const Tab = createBottomTabNavigator<Record<TabRoute, undefined>>();

/** The home screen: a tab for each wallet and service that the remote configuration offers. */
export function Navigation() {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const tabs = visibleTabs(config, useCurrentAccountNetworkMode());
  useSetUpWithoutAccount();
  return (
    <>
      <Tab.Navigator
        initialRouteName={tabs[0]}
        screenLayout={({ children }) => <CoveredScreen>{children}</CoveredScreen>}
        // Other tabs are another home: it begins anew.
        UNSTABLE_router={(router) => ({
          // Called when the set of tabs changes, which a switch of the network mode can cause. The
          // default would keep the surviving routes and their state.
          getStateForRouteNamesChange: (_, options) => router.getInitialState(options),
        })}
        screenOptions={{
          headerTitleAlign: "center",
          headerShadowVisible: false,
          headerStyle: headerStyle[colorMode],
          headerTitleStyle: headerTitleStyle[colorMode],
          headerTintColor: headerTint[colorMode],
          sceneStyle: { backgroundColor: colorScheme.background },
          tabBarActiveTintColor: colorScheme.primary,
          tabBarInactiveTintColor: colorScheme.grayPrimary,
          tabBarLabelStyle: { fontFamily: fontStack("SpaceGrotesk_500"), fontSize: 11 },
          tabBarLabelPosition: "below-icon",
          // One tab is no choice.
          tabBarStyle: tabs.length === 1 && { display: "none" },
        }}
      >
        {tabs.map((route) => {
          // A route without a component gets no screen. One without a title has no header, but its
          // label still stands in the tab bar.
          const { component, icon, label, title } = TABS[route];
          return (
            component && (
              <Tab.Screen
                key={route}
                name={route}
                component={component}
                options={{
                  headerShown: title !== undefined,
                  title: title && t(title),
                  tabBarLabel: t(label),
                  tabBarIcon: ({ color, size }) => (
                    <LineIcon name={icon} size={size} color={color} />
                  ),
                }}
              />
            )
          );
        })}
      </Tab.Navigator>
      <UpdatePrompt />
    </>
  );
}

/**
 * Called outside the tab navigator, so `useNavigation` yields the navigation of the screen that
 * holds the tabs, and the reset applies to the navigator around it.
 */
function useSetUpWithoutAccount(): void {
  const navigation = useNavigation();
  const hasAccount = useCurrentAccount() !== undefined;
  useFocusEffect(
    useCallback(() => {
      // A reset leaves `setUpAccount` as the only route, so going back can't lead to a home
      // without an account. As `hasAccount` is a dependency, this also runs if the account
      // disappears while home has the focus.
      if (!hasAccount) navigation.reset({ routes: [{ name: "setUpAccount" }] });
    }, [hasAccount, navigation]),
  );
}

function UpdatePrompt() {
  const { showModal, handleRemindLater, ...update } = useUpdatePrompt();
  return <UpdatePromptModal {...update} visible={showModal} onRemindLater={handleRemindLater} />;
}
