// The colors of the trading and earning screens. They're always dark, except on the tab, which follows the app's color
// mode.
import { createContext, use } from "react";
import { StyleSheet } from "react-native";
import { AppColors, AppColorsLight } from "@/base/theme/palette";

export const TradeColors = {
  textLight: AppColors.white as string,
  textGrey: AppColors.contentSecondary as string,
  primary: AppColors.primary as string,
  /** The primary color for text, since the blue of filled buttons is unreadable on the cards. */
  primaryText: AppColors.lightBlue as string,
  darkerBg: AppColors.background as string,
  darkBg: AppColors.darkestGray as string,
  cardBg: AppColors.darkestGray as string,
  borderColor: AppColors.divider as string,
  surface: AppColors.surface as string,
  background: AppColors.background as string,
  success: AppColors.amountReceive as string,
};
type TradeTheme = typeof TradeColors;

export const LIGHT_THEME: TradeTheme = {
  ...TradeColors,
  textLight: AppColorsLight.textDark,
  textGrey: AppColorsLight.text,
  primaryText: AppColorsLight.lightBlue,
  darkerBg: AppColorsLight.background,
  darkBg: AppColorsLight.darkerGray,
  cardBg: AppColorsLight.darkestGray,
  borderColor: AppColorsLight.border,
  surface: AppColorsLight.surface,
  background: AppColorsLight.background,
  success: AppColorsLight.bonusText,
};

export const TradeThemeContext = createContext<TradeTheme>(TradeColors);
export const useTradeTheme = (): TradeTheme => use(TradeThemeContext);

export const AMBER = "#F59E0B";
export const ORANGE = "#FFA500";
export const RED = "#FF4B4B";

export const tradeCardStyle = StyleSheet.create({
  card: { borderRadius: 16, padding: 16, gap: 12, backgroundColor: TradeColors.cardBg },
});

export const tradeButtonStyle = StyleSheet.create({
  primary: {
    backgroundColor: TradeColors.primary,
    borderRadius: 12,
    paddingVertical: 14,
    alignItems: "center",
  },
  primaryDisabled: { backgroundColor: `${TradeColors.primary}50` },
  primaryText: { color: "#FFFFFF", fontFamily: "Manrope_Bold", fontSize: 16 },
});
