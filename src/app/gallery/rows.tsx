import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";

const SYMBOLS = ["KELV", "VEXA", "DOLV", "USDT", "ETH", "BTC", "SOL", "XYZ"];

export type Payment = { id: number; symbol: string; amount: string; isIncoming: boolean };

/** Payments for a sample history, the same ones every time. */
export const payments = (count: number): Payment[] =>
  Array.from({ length: count }, (_, id) => ({
    id,
    symbol: SYMBOLS[(id * 7) % SYMBOLS.length] ?? "",
    amount: ((id * 7919) % 100_000).toLocaleString("en-US"),
    isIncoming: id % 3 === 0,
  }));

export const ROW_HEIGHT = 64;

function PaymentRow({ id, symbol, amount, isIncoming }: Payment) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.row}>
      <TokenIcon symbol={symbol} size={36} />
      <View style={styles.texts}>
        <Text variant="h3" style={{ color: colorScheme.lightestGray }}>
          {isIncoming ? "Received" : "Sent"} {symbol}
        </Text>
        <Text variant="caption">Payment {id + 1}</Text>
      </View>
      <Text
        style={[styles.amount, { color: isIncoming ? AppColors.successText : colorScheme.text }]}
      >
        {isIncoming ? "+" : "-"}
        {amount}
      </Text>
    </View>
  );
}

export const keyOfPayment = ({ id }: Payment) => String(id);
export const renderPayment = ({ item }: { item: Payment }) => <PaymentRow {...item} />;

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    height: ROW_HEIGHT,
    paddingHorizontal: 16,
  },
  texts: { flex: 1, gap: 2 },
  amount: { fontFamily: "SpaceGrotesk_500", fontSize: 15 },
});
