import { StyleSheet } from "react-native";
import { AppColors } from "@/base/theme/palette";

/** For the buttons on the right side of a header, and the count badge that one of them can have. */
export const navHeaderIconStyle = StyleSheet.create({
  group: { flexDirection: "row", alignItems: "center", gap: 12 },
  container: { flexDirection: "row", alignItems: "center", justifyContent: "center" },
  containerBadged: { width: 34, height: 28, alignItems: "center", justifyContent: "center" },
  badge: {
    position: "absolute",
    top: 0,
    right: 0,
    minWidth: 16,
    height: 16,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 4,
    borderRadius: 8,
    backgroundColor: AppColors.redPrimary,
  },
  badgeText: { fontFamily: "Manrope_600", fontSize: 10, color: AppColors.white },
});
