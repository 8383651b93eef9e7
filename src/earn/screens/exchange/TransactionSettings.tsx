import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { withAsciiDigits } from "@/base/amounts/asciiDigits";
import { useTranslation } from "@/i18n/useTranslation";
import { Dialog } from "@/ui/layer/Dialog";
import { cleanAmount } from "@/send/form/typedAmount";
import { Choices } from "../components/Choices";
import { FramedInput } from "../components/FramedInput";
import { ORANGE, TradeColors } from "../components/tradeTheme";
import { SheetHeader } from "../components/SheetHeader";
import { TradeButton } from "../components/TradeButton";
import { TradeText } from "../components/TradeText";

type Props = {
  isOpen: boolean;
  onClose: () => void;
  /** In percent. */
  slippageTolerance: number;
  onSlippageChange: (percent: number) => void;
  /** In minutes. */
  deadline: number;
  onDeadlineChange: (minutes: number) => void;
};

const SLIPPAGES = [0.1, 0.5, 1];
const DEADLINES = [10, 20, 30];
const MAX_SLIPPAGE = 50;
const MAX_DEADLINE_MINUTES = 4320;

/** How far a swap's price may move, and how long the swap may take. Changes apply immediately. */
export function TransactionSettings({
  isOpen,
  onClose,
  slippageTolerance,
  onSlippageChange,
  deadline,
  onDeadlineChange,
}: Props) {
  const { t } = useTranslation("tradeAndEarn");
  const [slippageText, setSlippageText] = useState("");
  const [deadlineText, setDeadlineText] = useState("");

  const typeSlippage = (typed: string) => {
    const text = cleanAmount(typed, 4, slippageText);
    setSlippageText(text);
    const percent = /\d/.test(text) ? Number(text) : NaN;
    if (percent >= 0 && percent <= MAX_SLIPPAGE) onSlippageChange(percent);
  };
  const typeDeadline = (typed: string) => {
    const text = withAsciiDigits(typed);
    if (!/^\d*$/.test(text)) return;
    setDeadlineText(text);
    const minutes = Number(text);
    if (minutes >= 1 && minutes <= MAX_DEADLINE_MINUTES) onDeadlineChange(minutes);
  };
  const isLow = slippageTolerance < 0.1;
  const title = t("settings.title");
  return (
    <Dialog
      visible={isOpen}
      label={title}
      onBack={onClose}
      onPressOutside={onClose}
      cardStyle={styles.panel}
      contentStyle={styles.content}
      buttons={<TradeButton onPress={onClose}>{t("common.done")}</TradeButton>}
    >
      <SheetHeader title={title} onClose={onClose} />
      <TradeText variant="strong">{t("settings.slippageTolerance")}</TradeText>
      <View style={styles.row}>
        <Choices
          label={t("settings.slippageTolerance")}
          choices={SLIPPAGES.map((id) => ({ id, caption: `${id}%` }))}
          chosen={slippageText === "" ? slippageTolerance : undefined}
          onChoose={(percent) => {
            setSlippageText("");
            onSlippageChange(percent);
          }}
        />
        <CustomInput
          name={t("settings.slippageTolerance")}
          value={slippageText}
          onChange={typeSlippage}
          placeholder="0.50"
          unit="%"
        />
      </View>
      {(isLow || slippageTolerance > 5) && (
        <TradeText role="alert" style={styles.warning}>
          {t(isLow ? "settings.slippageWarningLow" : "settings.slippageWarningHigh")}
        </TradeText>
      )}
      <TradeText variant="strong">{t("settings.transactionDeadline")}</TradeText>
      <View style={styles.row}>
        <Choices
          label={t("settings.transactionDeadline")}
          choices={DEADLINES.map((id) => ({ id, caption: `${id}m` }))}
          chosen={deadlineText === "" ? deadline : undefined}
          onChoose={(minutes) => {
            setDeadlineText("");
            onDeadlineChange(minutes);
          }}
        />
        <CustomInput
          name={t("settings.transactionDeadline")}
          value={deadlineText}
          onChange={typeDeadline}
          placeholder="20"
          unit={t("settings.minutes")}
        />
      </View>
    </Dialog>
  );
}

type CustomInputProps = {
  name: string;
  value: string;
  onChange: (text: string) => void;
  placeholder: string;
  unit: string;
};

const CustomInput = ({ name, value, onChange, placeholder, unit }: CustomInputProps) => (
  <View style={styles.custom}>
    <FramedInput
      aria-label={name}
      value={value}
      onChangeText={onChange}
      placeholder={placeholder}
      inputMode="decimal"
      isMarked={value !== ""}
      end={<TradeText tone="grey">{unit}</TradeText>}
    />
  </View>
);

const styles = StyleSheet.create({
  panel: { backgroundColor: TradeColors.surface, borderColor: TradeColors.borderColor },
  content: { gap: 14 },
  row: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  warning: { color: ORANGE, backgroundColor: `${ORANGE}1A`, padding: 10, borderRadius: 8 },
  custom: { width: 112 },
});
