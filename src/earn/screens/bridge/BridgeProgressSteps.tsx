import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import {
  type BridgeOrderRecord,
  isStopped,
  mayContinue,
  STEPS,
  stepsDone,
} from "../../bridge/order";
import { useTradeTheme } from "../components/tradeTheme";
import { TradeText } from "../components/TradeText";
import { statusDisplay } from "./orderDisplay";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

const DONE_COLOR = "#27AE60";
const STOPPED_COLOR = "#E74C3C";

type Props = {
  order: BridgeOrderRecord;
  /** The order's deposit or refund has no outcome yet, so there's nothing to continue. */
  isPending: boolean;
};

export function BridgeProgressSteps({ order, isPending }: Props) {
  const { t } = useTranslation("tradeAndEarn");
  const theme = useTradeTheme();
  const done = stepsDone(order);
  const hasStopped = isStopped(order);
  const hintAt = (step: number) => {
    if (isPending) return "wallet:send.transactionStillUnderProcessing";
    if (step > 1) return "bridge.v2.flow.processingHint";
    // An expired order isn't waiting for anything.
    return mayContinue(order, isPending) && "bridge.v2.flow.waitingHint";
  };
  return (
    <View>
      {STEPS[order.direction].map((step, index) => {
        const isDone = index < done;
        const isCurrent = !hasStopped && index === done;
        const hint = isCurrent && hintAt(index);
        const color = isDone ? DONE_COLOR : isCurrent ? theme.primary : theme.borderColor;
        return (
          <View key={step} style={styles.step}>
            <View style={styles.side}>
              <View
                style={[
                  styles.dot,
                  { borderColor: color },
                  isDone && { backgroundColor: DONE_COLOR },
                ]}
              >
                {isDone && <LineIcon name="check" size={12} color="#FFFFFF" strokeWidth={3} />}
                {hint && <LoadingIndicator size={10} color={theme.primary} />}
              </View>
              {index < 4 && (
                <View
                  style={[
                    styles.line,
                    { backgroundColor: index < done - 1 ? DONE_COLOR : theme.borderColor },
                  ]}
                />
              )}
            </View>
            <View style={styles.texts}>
              <TradeText
                variant={isCurrent ? "strong" : "body"}
                tone={isDone ? "light" : isCurrent ? "primary" : "grey"}
              >
                {t(`tradeAndEarn:bridge.v2.flow.${step}`)}
              </TradeText>
              {hint && (
                <TradeText variant="caption" tone="grey">
                  {t(hint)}
                </TradeText>
              )}
            </View>
          </View>
        );
      })}
      {hasStopped && (
        <TradeText style={styles.stopped}>
          {t("bridge.v2.flow.stoppedNote", { status: statusDisplay(t, order, isPending).text })}
        </TradeText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { flexDirection: "row", gap: 12, minHeight: 44 },
  side: { alignItems: "center" },
  dot: {
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 2,
    alignItems: "center",
    justifyContent: "center",
  },
  line: { flex: 1, width: 2 },
  texts: { flex: 1, paddingBottom: 12 },
  stopped: { color: STOPPED_COLOR },
});
