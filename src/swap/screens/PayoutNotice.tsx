import { useRef } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import Svg, { Circle } from "react-native-svg";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { summaryColors } from "@/ui/summary/summaryColors";
import { RichText } from "@/ui/text/RichText";
import { Text } from "@/ui/text/Text";
import { useStateColors } from "@/ui/text/stateColors";
import type { SwapPayoutNotice, SwapPayoutPaymentRow } from "../relay/payoutNotice";

/** The list scrolls if there are more. */
const PAYOUT_VISIBLE_PAYMENT_ROWS = 5;

type Props = {
  notice: SwapPayoutNotice;
  /** Of the token that the user receives. */
  symbol: string;
  /** Asks the user to wait for the remaining payments. */
  showHint: boolean;
};

/** How much of an order has been paid out, if that takes several payments. */
export function PayoutNotice({ notice, symbol, showHint }: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorMode, colorScheme } = useColorMode();
  const { text, strong } = summaryColors[colorMode];
  const { paid, total, progress, payments, done, processingIndexes } = notice;
  const summaryKey =
    processingIndexes.length > 1
      ? "swap.info.payoutSummaryProcessingMany"
      : processingIndexes.length === 1
        ? "swap.info.payoutSummaryProcessing"
        : "swap.info.payoutSummary";
  return (
    <View style={styles.card}>
      <View style={styles.header}>
        <PayoutProgressRing progress={progress} />
        <View style={styles.column}>
          <RichText
            text={t("swap.info.payoutProgress", { paid, total, symbol })}
            highlight={[styles.paid, { color: colorScheme.lightBlue }]}
            style={[styles.title, { color: strong }]}
          />
          {payments.length > 0 && (
            <>
              <Text variant="body" style={[styles.small, { color: text }]}>
                {t(summaryKey, {
                  count: payments.length,
                  done,
                  index: processingIndexes.join(t("swap.info.payoutIndexJoin")),
                })}
              </Text>
              <PayoutPaymentList payments={payments} symbol={symbol} />
            </>
          )}
        </View>
      </View>
      {showHint && (
        <Text variant="body" style={[styles.small, styles.hint, { color: text }]}>
          {t("swap.info.payoutHint")}
        </Text>
      )}
    </View>
  );
}

const SIZE = 36;
const STROKE = 4;
const RADIUS = (SIZE - STROKE) / 2;
const LENGTH = 2 * Math.PI * RADIUS;

/** `progress`: from 0 to 1. */
export function PayoutProgressRing({ progress }: { progress: number }) {
  const { colorScheme } = useColorMode();
  const share = Math.min(Math.max(progress, 0), 1);
  const circle = { cx: SIZE / 2, cy: SIZE / 2, r: RADIUS, strokeWidth: STROKE, fill: "none" };
  return (
    <Svg width={SIZE} height={SIZE} aria-hidden>
      <Circle {...circle} stroke={colorScheme.primary} strokeOpacity={0.18} />
      {share > 0 && (
        <Circle
          {...circle}
          stroke={colorScheme.primary}
          strokeLinecap="round"
          strokeDasharray={[share * LENGTH, LENGTH]}
          transform={`rotate(-90 ${SIZE / 2} ${SIZE / 2})`}
        />
      )}
    </Svg>
  );
}

type ListProps = { payments: readonly SwapPayoutPaymentRow[]; symbol: string };

function PayoutPaymentList({ payments, symbol }: ListProps) {
  const list = useRef<ScrollView>(null);
  const rows = payments.map((payment) => (
    <PaymentRow key={payment.index} payment={payment} symbol={symbol} />
  ));
  if (payments.length <= PAYOUT_VISIBLE_PAYMENT_ROWS) return <View>{rows}</View>;
  return (
    <ScrollView
      ref={list}
      nestedScrollEnabled
      showsVerticalScrollIndicator
      persistentScrollbar
      tabIndex={0}
      style={styles.scroll}
      onContentSizeChange={() => list.current?.scrollToEnd({ animated: false })}
    >
      {rows}
    </ScrollView>
  );
}

function PaymentRow({ payment, symbol }: { payment: SwapPayoutPaymentRow; symbol: string }) {
  const { t } = useTranslation("otherAssets");
  const { colorMode } = useColorMode();
  const { success, inProgress } = useStateColors();
  const { text, strong } = summaryColors[colorMode];
  const isPaid = payment.state === "paid";
  const color = isPaid ? success : inProgress;
  return (
    <View style={styles.row}>
      <Text variant="body" numberOfLines={1} style={[styles.small, styles.index, { color: text }]}>
        {t("swap.info.payoutPayment", { index: payment.index })}
      </Text>
      <Text
        variant="body"
        numberOfLines={1}
        style={[styles.small, styles.amount, { color: strong }]}
      >
        {payment.amount} {symbol}
      </Text>
      {isPaid ? (
        <LineIcon name="checkCircle" size={14} color={color} />
      ) : (
        <View style={[styles.hollow, { borderColor: color }]} />
      )}
      <Text variant="body" numberOfLines={1} style={[styles.small, styles.state, { color }]}>
        {t(isPaid ? "swap.info.payoutPaymentPaid" : "swap.info.payoutPaymentProcessing")}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10, paddingVertical: 10 },
  header: { flexDirection: "row", gap: 12 },
  column: { flex: 1, gap: 6 },
  title: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  paid: { fontFamily: "SpaceGrotesk_600" },
  small: { fontSize: 12, lineHeight: 18 },
  hint: { textAlign: "center" },
  scroll: { maxHeight: 138 },
  row: { flexDirection: "row", alignItems: "center", gap: 6, paddingVertical: 4 },
  // If the row is too narrow, the state's text is cut off first, then the payment's number, but never the amount.
  index: { width: 76, flexShrink: 1 },
  amount: { flexGrow: 1, flexShrink: 0 },
  state: { flexShrink: 1000 },
  hollow: { width: 14, height: 14, borderWidth: 1.5, borderRadius: 7 },
});
