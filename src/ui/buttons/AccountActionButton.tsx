import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { RADIUS } from "../measures/measures";
import { Text } from "../text/Text";
import { LoadingIndicator } from "../loading/LoadingIndicator";

type Props = {
  icon: ReactNode;
  text: string;
  subText?: string;
  onPress: () => void;
  /** Hides `subText`: users who are adding another account don't need the explanation. */
  isAddNewAccount?: boolean;
  loading?: boolean;
};

/** A full-width button for one way to set up an account. */
export function AccountActionButton({
  icon,
  text,
  subText,
  onPress,
  isAddNewAccount = false,
  loading = false,
}: Props) {
  const { colorScheme } = useColorMode();
  return (
    <Pressable
      role="button"
      aria-busy={loading}
      disabled={loading}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { backgroundColor: colorScheme.darkerGray, borderColor: colorScheme.inputBorder },
        (pressed || loading) && styles.faded,
      ]}
    >
      <View style={styles.icon}>
        {loading ? <LoadingIndicator size="small" color={AppColors.primary} /> : icon}
      </View>
      <View style={styles.texts}>
        <Text style={[styles.text, { color: colorScheme.lightestGray }]}>{text}</Text>
        {!!subText && !isAddNewAccount && <Text variant="body">{subText}</Text>}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    width: "100%",
    paddingVertical: 16,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  faded: { opacity: 0.6 },
  icon: { width: 40, height: 40, alignItems: "center", justifyContent: "center" },
  texts: { flex: 1, gap: 4 },
  text: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 22 },
});
