import { StyleSheet, View } from "react-native";
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import type { BrelCardTransaction } from "../client/cardSchemas";
import {
  txDirection,
  txLabel,
  txStatus,
  txTitleMerchant,
  type TxDirection,
} from "./cardTransaction";

const ICONS: Record<TxDirection, LineIconName> = {
  refunded: "refresh",
  sent: "send",
  received: "receive",
};

const COLORS: Record<ColorMode, Record<TxDirection, string>> = {
  dark: {
    refunded: AppColors.contentTertiary,
    sent: AppColors.errorLight,
    received: AppColors.amountReceive,
  },
  light: {
    refunded: AppColorsLight.grayPrimary,
    sent: AppColors.amountSend,
    received: AppColorsLight.bonusText,
  },
};

/** The color depends on whether the money was sent, received, or refunded. */
export const useTxColor = (tx: BrelCardTransaction): string =>
  COLORS[useColorMode().colorMode][txDirection(tx)];

export function TxIcon({ tx }: { tx: BrelCardTransaction }) {
  const { colorScheme } = useColorMode();
  const color = useTxColor(tx);
  return (
    <View style={[styles.icon, { backgroundColor: colorScheme.darkerGray }]}>
      <LineIcon name={ICONS[txDirection(tx)]} size={18} color={color} />
    </View>
  );
}

/** The transaction's title and status, as shown to the user. */
export function useTxTexts(tx: BrelCardTransaction) {
  const { t } = useTranslation();
  const { key, word = "", tone } = txStatus(tx);
  return {
    title: txTitleMerchant(tx) ?? t(txLabel(tx)),
    status: key ? t(key) : word,
    tone,
  };
}

const styles = StyleSheet.create({
  icon: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignItems: "center",
    justifyContent: "center",
  },
});
