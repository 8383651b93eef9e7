import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { LineIcon } from "../icons/LineIcon";
import { pressOnSpace } from "../keyboard/pressOnSpace";
import { Text } from "../text/Text";

type Props = {
  children: string;
  value: string;
  currentSelected: string | undefined;
  onPress: () => void;
  icon?: ReactNode;
  /** Shows a delete button instead of the check mark. */
  isEditEnabled?: boolean;
  onPressRemove?: () => void;
};

/** A row of a sheet in which the user picks one of several options. */
export function SelectModalItem({
  children,
  value,
  currentSelected,
  onPress,
  icon,
  isEditEnabled = false,
  onPressRemove,
}: Props) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const isSelected = currentSelected === value;
  return (
    <View
      style={[
        styles.row,
        { borderBottomColor: colorScheme.darkerGray },
        isSelected && { backgroundColor: colorScheme.bgTransparent ?? colorScheme.darkerGray },
      ]}
    >
      <Pressable
        role="radio"
        aria-checked={isSelected}
        onPress={onPress}
        {...pressOnSpace(onPress)}
        style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
      >
        {icon}
        <Text style={[styles.text, { color: colorScheme.lightestGray }]}>{children}</Text>
        {isSelected && !isEditEnabled && (
          <LineIcon name="check" size={20} color={colorScheme.primary} />
        )}
      </Pressable>
      {isEditEnabled && (
        <IconTouch aria-label={`${t("delete")} ${children}`} onPress={onPressRemove}>
          <LineIcon name="trash" size={20} color={colorScheme.redPrimary} />
        </IconTouch>
      )}
    </View>
  );
}

/** Keeps the sheet's content above the system's navigation bar. */
export const contentContainerStyle = (bottomInset: number) => ({ paddingBottom: bottomInset + 10 });

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", borderBottomWidth: 1 },
  choice: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingVertical: 16,
    paddingHorizontal: 24,
  },
  // Otherwise, a long name without spaces would push the check mark out of the sheet.
  text: {
    flex: 1,
    minWidth: 0,
    fontFamily: "Manrope_500",
    fontSize: 16,
    lineHeight: 22,
    overflowWrap: "anywhere",
  } as object,
  pressed: { opacity: 0.6 },
});
