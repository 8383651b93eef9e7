import { useEffect, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { FADING_END, FADING_END_HEIGHT } from "@/ui/layout/fadingEnd";
import { PAYMENT_SHIELD_MS } from "@/ui/layer/Shield";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { formatPoolTokenAmount, type BridgeLiquidityPool } from "../../liquidity/pool";
import type { useRemoveBridgeLiquidity } from "../../liquidity/useLiquidityFlow";
import { formatFixed, toUnits } from "../../units";
import { ValueRow } from "../components/Card";
import { RED, TradeColors } from "../components/tradeTheme";
import { TokenInput } from "../components/TokenInput";
import { PayingButton } from "../components/PayingButton";
import { TradeButton } from "../components/TradeButton";
import { TradeText } from "../components/TradeText";

type Props = {
  pool: BridgeLiquidityPool;
  title: string;
  /** The most that the user can enter. Undefined until it's loaded. */
  available?: { caption: string; units: bigint; decimals: number; symbol: string };
  /** `available` was never loaded, and the last attempt failed. */
  hasLoadFailed?: boolean;
  lending: Pick<ReturnType<typeof useRemoveBridgeLiquidity>, "stage" | "error">;
  /** Shown while the transaction is in progress, but not during an approval before it. */
  working: string;
  /**
   * Receives the amount in base units. Resolves to whether the transaction succeeded, no matter how long that takes.
   */
  onConfirm: (units: bigint) => Promise<boolean>;
  onClose: () => void;
};

/** Asks for an amount of liquidity to add to the bridge or remove from it. Closes once that succeeds. */
export function AmountModal(props: Props) {
  const { pool, title, available, hasLoadFailed, lending, working, onConfirm, onClose } = props;
  const { t } = useTranslation("tradeAndEarn");
  const { stage, error } = lending;
  const isBusy = stage !== "idle";
  const [typed, setTyped] = useState({ amount: "" });
  const [done, setDone] = useState<typeof typed>();
  const { amount } = typed;
  const setAmount = (text: string) => setTyped({ amount: text });
  const { units: most = 0n, decimals = 18 } = available ?? {};
  const units = toUnits(amount, decimals);
  const isValid = units > 0n && units <= most;
  const confirm = async () => {
    if (await onConfirm(units)) setDone(typed);
  };
  // The result may come late. By then, the user may have typed another amount, and the sheet must stay open.
  useEffect(() => {
    if (done === typed) onClose();
  }, [done, typed, onClose]);
  return (
    <BottomSheetDrawer
      visible
      label={title}
      onClose={onClose}
      ownButtons={isBusy ? "resting" : "ready"}
      keyboardBehavior="interactive"
      shieldMs={PAYMENT_SHIELD_MS}
      backgroundStyle={styles.sheet}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={FADING_END}
        contentContainerStyle={styles.content}
      >
        <TradeText role="heading" variant="title">
          {title}
        </TradeText>
        <TradeText tone="grey">{pool.title}</TradeText>
        <ValueRow
          label={available?.caption ?? t("bridgeLiquidity.availableBalance")}
          value={
            available
              ? `${formatPoolTokenAmount(most, decimals)} ${available.symbol}`
              : t(hasLoadFailed ? "common:networkUnstable" : "common:loading")
          }
        />
        <TokenInput
          name={title}
          value={amount}
          onChange={setAmount}
          decimals={decimals}
          placeholder="0.00"
          disabled={isBusy || !available}
          maxCaption={t("bridgeLiquidity.max")}
          onMaxPress={() => setAmount(formatFixed(most, 4, decimals))}
        />
        {isBusy && (
          <TradeText tone="grey">
            {`${stage === "approving" ? t("bridgeLiquidity.approving") : working}…`}
          </TradeText>
        )}
        {error && (
          <TradeText role="alert" style={styles.error}>
            {error}
          </TradeText>
        )}
      </ScrollView>
      <View style={styles.actions}>
        <TradeButton kind="outlined" style={styles.wide} disabled={isBusy} onPress={onClose}>
          {t("common.cancel")}
        </TradeButton>
        <PayingButton
          style={styles.wide}
          disabled={!isValid}
          loading={isBusy}
          onPress={() => void confirm()}
        >
          {t("bridgeLiquidity.confirm")}
        </PayingButton>
      </View>
    </BottomSheetDrawer>
  );
}

const styles = StyleSheet.create({
  sheet: { backgroundColor: TradeColors.surface, borderTopColor: TradeColors.borderColor },
  content: { padding: 16, gap: 14, paddingBottom: FADING_END_HEIGHT },
  error: { color: RED },
  actions: { flexDirection: "row", gap: 12, padding: 16, paddingTop: 0, paddingBottom: 28 },
  wide: { flexShrink: 1, flexBasis: "50%" },
});
