import { createBottomTabNavigator } from "@react-navigation/bottom-tabs";
import { useFocusEffect, useNavigation } from "@react-navigation/native";
import { useCallback } from "react";
import { StyleSheet } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { headerStyle, headerTint, headerTitleStyle } from "@/ui/header/headerStyle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { CoveredScreen } from "../CoveredScreen";
import { TABS, visibleTabs, type TabRoute } from "../tabs";

/** Room for captions of two lines: up to six tabs share the width of a phone. */
const BAR_HEIGHT = 64;

const Tab = createBottomTabNavigator<Record<TabRoute, undefined>>();

/** The home screen: a tab for each wallet and service that the remote configuration offers. */
export function Navigation() {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const tabs = visibleTabs(config, useCurrentAccountNetworkMode());
  const { bottom } = useSafeAreaInsets();
  useSetUpWithoutAccount();
  return (
    <Tab.Navigator
      initialRouteName={tabs[0]}
      screenLayout={({ children }) => <CoveredScreen>{children}</CoveredScreen>}
      // Other tabs are another home: it begins anew.
      UNSTABLE_router={(router) => ({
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
        tabBarLabelPosition: "below-icon",
        // One tab is no choice.
        tabBarStyle: tabs.length > 1 ? { height: BAR_HEIGHT + bottom } : styles.noBar,
      }}
    >
      {tabs.map((route) => {
        const { component, icon, label, title } = TABS[route];
        return (
          <Tab.Screen
            key={route}
            name={route}
            component={component}
            options={{
              headerShown: title !== undefined,
              title: title && t(title),
              tabBarLabel: ({ color }) => (
                <Text allowFontScaling={false} numberOfLines={2} style={[styles.label, { color }]}>
                  {t(label)}
                </Text>
              ),
              tabBarAccessibilityLabel: t(label),
              tabBarIcon: ({ color, size }) => <LineIcon name={icon} size={size} color={color} />,
            }}
          />
        );
      })}
    </Tab.Navigator>
  );
}

function useSetUpWithoutAccount(): void {
  const navigation = useNavigation();
  const hasAccount = useCurrentAccount() !== undefined;
  useFocusEffect(
    useCallback(() => {
      if (!hasAccount) navigation.reset({ routes: [{ name: "setUpAccount" }] });
    }, [hasAccount, navigation]),
  );
}

const styles = StyleSheet.create({
  noBar: { display: "none" },
  label: {
    marginHorizontal: -5,
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 12,
    // The longest caption just fits where six tabs share the narrowest phone.
    letterSpacing: -0.2,
    textAlign: "center",
  },
});
