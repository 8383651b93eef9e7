import { StyleSheet } from "react-native";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { RADIUS } from "../measures/measures";

/** Shared by the sheets for confirming a payment and for picking a chain. */
export const drawerStyle = StyleSheet.create({
  content: { paddingHorizontal: 16, paddingTop: 6, paddingBottom: 12 },
  grabber: { alignSelf: "center", width: 36, height: 4, marginBottom: 14, borderRadius: 2 },
  title: {
    marginBottom: 14,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 17,
    lineHeight: 24,
    textAlign: "center",
    userSelect: "none",
  },
  note: {
    marginTop: 12,
    fontFamily: "Manrope",
    fontSize: 12,
    lineHeight: 18,
    textAlign: "center",
  },
});

export const drawerColors = {
  dark: {
    grabber: AppColors.darkGray,
    back: { backgroundColor: AppColors.bgSecondary, borderColor: AppColors.borderModal },
    backText: AppColors.contentSecondary,
  },
  light: {
    grabber: AppColorsLight.darkGray,
    back: { backgroundColor: AppColorsLight.bgDisabled, borderColor: AppColorsLight.border },
    backText: AppColorsLight.text,
  },
};

/** Two buttons side by side, with Back on the left. */
export const summaryActionStyle = StyleSheet.create({
  row: { flexDirection: "row", gap: 12, marginTop: 16 },
  button: { flex: 1, minHeight: 48, borderRadius: RADIUS.card },
  secondary: { borderWidth: 1 },
});
