import { createBottomTabNavigator } from "@react-navigation/bottom-tabs";
import { useFocusEffect, useNavigation } from "@react-navigation/native";
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { onScreenKeyboard } from "@/platform/keyboard";
import { headerStyle, headerTint, headerTitleStyle } from "@/ui/header/headerStyle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { CoveredScreen } from "../CoveredScreen";
import { TABS, visibleTabs, type TabRoute } from "../tabs";

/** Tall enough for two-line captions, since up to six tabs share the width of a phone. */
const BAR_HEIGHT = 68;

/** How long a touch keeps the tab bar from changing: longer than any tap takes. */
const PRESS_MS = 1500;

const Tab = createBottomTabNavigator<Record<TabRoute, undefined>>();

/** The home screen: a tab for each wallet and service that the remote configuration offers. */
export function Navigation() {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const { tabs, wasProvisional, onTouch } = useTabs();
  const { bottom } = useSafeAreaInsets();
  const isPageShort = useEndsAboveKeyboard();
  useSetUpWithoutAccount();
  return (
    <Tab.Navigator
      initialRouteName={tabs[0]}
      screenLayout={({ children }) => <CoveredScreen>{children}</CoveredScreen>}
      layout={({ children }) => (
        <View style={styles.home} onStartShouldSetResponderCapture={onTouch}>
          {children}
        </View>
      )}
      // If the configuration changes the tabs, the home screen starts over. If it only replaces provisional tabs, the
      // open tab stays open.
      UNSTABLE_router={(router) => ({
        getStateForRouteNamesChange: (state, options) =>
          wasProvisional.current
            ? router.getStateForRouteNamesChange(state, options)
            : router.getInitialState(options),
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
        // With a single tab, there's nothing to choose. Above a keyboard, the bar would cover the form's next button.
        tabBarStyle:
          tabs.length > 1 && !isPageShort ? { height: BAR_HEIGHT + bottom } : styles.noBar,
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

/** Whether the page ends above the on-screen keyboard, which leaves little room. */
function useEndsAboveKeyboard(): boolean {
  const [endsAbove, setEndsAbove] = useState(false);
  useEffect(() => onScreenKeyboard.onCoverChange((cover) => setEndsAbove(cover?.height === 0)), []);
  return endsAbove;
}

/**
 * The visible tabs. Until the remote configuration has loaded, they're provisional, and a touch keeps the tab bar as it
 * is for a moment, so that it doesn't change under the finger. A tab opened by that touch stays open.
 */
function useTabs() {
  const config = useServerConfigStore((state) => state.serverConfig);
  const wanted = visibleTabs(config, useCurrentAccountNetworkMode());
  const [touched, setTouched] = useState<TabRoute[]>();
  const { start } = useDelayedCall();
  const isProvisional = config === null || touched !== undefined;
  const wasProvisional = useRef(isProvisional);
  useLayoutEffect(() => {
    wasProvisional.current = isProvisional;
  }, [isProvisional]);
  return {
    tabs: touched ?? wanted,
    wasProvisional,
    onTouch: () => {
      if (config === null) {
        setTouched(wanted);
        start(() => setTouched(undefined), PRESS_MS);
      }
      return false;
    },
  };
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
  home: { flex: 1 },
  noBar: { display: "none" },
  label: {
    marginHorizontal: -5,
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 14,
    // With this spacing, the longest caption just fits if six tabs share the narrowest phone.
    letterSpacing: -0.2,
    textAlign: "center",
  },
});
