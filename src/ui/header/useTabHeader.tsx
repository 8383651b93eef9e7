import type { BottomTabNavigationOptions } from "@react-navigation/bottom-tabs";
import { useLayoutEffect, useMemo, useRef, type ReactElement } from "react";
import { StyleSheet, View } from "react-native";
import type { ModalName } from "../modals/modalNames";
import { AccountSelector } from "./AccountSelector";
import { useHeaderIconColor } from "./headerStyle";
import { SettingsButton } from "./SettingsButton";

type TabHeader = {
  tabNavigation: { setOptions(options: BottomTabNavigationOptions): void };
  /** Usually the account's name. */
  displayName: string;
  /** The list that opens when the name is pressed. Defaults to the main accounts. */
  accountModalName?: ModalName;
  /** The name is only a title and can't be pressed. */
  isPlain?: boolean;
  /** Set this to false while there's no wallet, and so no settings to open and nothing to scan for. */
  hasControls?: boolean;
  /** The wallet whose settings the grid button opens. */
  source: "norvane" | "vexa" | "other";
  /** While false, the header isn't updated. */
  visible?: boolean;
  /** Shown before the grid button. Pass the same element every time, or the header is updated on every render. */
  extraRightAction?: ReactElement;
};

/** The header shared by all tabs of an account: the account on the left, the settings on the right. */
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
      // Shortens a long name to make room for the controls. By default, the name would run under them.
      headerTitleContainerStyle: styles.title,
      headerRightContainerStyle: styles.controls,
    }),
    [displayName, accountModalName, isPlain, hasControls, source, extraRightAction],
  );
  // Returning to a tab runs this effect again. Setting the same options again would rerender all tabs for nothing.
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

// No gap: each control's touch area already leaves space around its icon.
const styles = StyleSheet.create({
  group: { flexDirection: "row", paddingRight: 4 },
  title: { flexShrink: 1, marginRight: 8 },
  controls: { flexBasis: "auto" },
});
