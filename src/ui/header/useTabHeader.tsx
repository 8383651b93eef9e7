import type { BottomTabNavigationOptions } from "@react-navigation/bottom-tabs";
import { useLayoutEffect, useMemo, useRef, type ReactElement } from "react";
import { StyleSheet, View } from "react-native";
import type { ModalName } from "../modals/modalNames";
import { AccountSelector } from "./AccountSelector";
import { useHeaderIconColor } from "./headerStyle";
import { SettingsButton } from "./SettingsButton";

type TabHeader = {
  tabNavigation: { setOptions(options: BottomTabNavigationOptions): void };
  /** What the chip says: mostly the account's name. */
  displayName: string;
  /** The list that the chip opens; without it, the main accounts. */
  accountModalName?: ModalName;
  /** The name is a title and opens nothing. */
  isPlain?: boolean;
  /** Without a wallet there is nothing to set or to scan for. */
  hasControls?: boolean;
  /** Whose settings the grid button opens. */
  source: "norvane" | "vexa" | "other";
  /** While false the header stays as it is. */
  visible?: boolean;
  /** Stands before the grid button. One element for all times, or the header is drawn at each render. */
  extraRightAction?: ReactElement;
};

/** The header that every tab of an account shares: the account at the left, the settings at the right. */
export function useTabHeader({
  tabNavigation,
  displayName,
  accountModalName,
  isPlain = false,
  hasControls = true,
  source,
  visible = true,
  extraRightAction,
}: TabHeader): void {
  const options = useMemo<BottomTabNavigationOptions>(
    () => ({
      headerShown: true,
      headerTitleAlign: "left",
      headerTitle: isPlain
        ? displayName
        : () => (
            <View role="heading" aria-level={1}>
              <AccountSelector displayName={displayName} modalName={accountModalName} />
            </View>
          ),
      headerLeft: () => null,
      headerRight: () => hasControls && <RightGroup source={source}>{extraRightAction}</RightGroup>,
      // A long name gives way to the controls; by itself the header lets it run under them.
      headerTitleContainerStyle: styles.title,
      headerRightContainerStyle: styles.controls,
    }),
    [displayName, accountModalName, isPlain, hasControls, source, extraRightAction],
  );
  // A tab that comes back runs this again, and each time that it sets something all tabs are drawn anew.
  const known = useRef<BottomTabNavigationOptions>(undefined);
  useLayoutEffect(() => {
    if (!visible || known.current === options) return;
    known.current = options;
    tabNavigation.setOptions(options);
  }, [tabNavigation, options, visible]);
}

function RightGroup({ source, children }: Pick<TabHeader, "source"> & { children?: ReactElement }) {
  const color = useHeaderIconColor();
  return (
    <View style={styles.group}>
      {children}
      <SettingsButton color={color} source={source} />
    </View>
  );
}

// Each control brings its own room for the finger.
const styles = StyleSheet.create({
  group: { flexDirection: "row", paddingRight: 4 },
  title: { flexShrink: 1, marginRight: 8 },
  controls: { flexBasis: "auto" },
});
