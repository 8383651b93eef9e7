import { format } from "date-fns/format";
import { memo } from "react";
import { Pressable, StyleSheet, View, type ViewStyle } from "react-native";
import { toDate } from "@/base/dates/txDateTime";
import { useColorMode } from "@/base/settings/useColorMode";
import { BLOCK_SIZE, blocksOf } from "@/ui/lists/rowBlocks";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import type { BrelCardTransaction } from "../client/cardSchemas";
import { txDisplayAmount, txNotCharged, txTopupRefunded } from "./cardTransaction";
import { TxIcon, useTxColor, useTxTexts } from "./TxParts";

type Props = {
  transactions: readonly BrelCardTransaction[];
  /** Must be the same function on each render. Otherwise, all blocks render again. */
  onOpen: (tx: BrelCardTransaction) => void;
};

/** The history's rows, for a page that scrolls as a whole. Blocks that haven't changed aren't rendered again. */
export const HistoryRows = ({ transactions, onOpen }: Props) =>
  blocksOf(transactions).map((block, index) => <Block key={index} rows={block} onOpen={onOpen} />);

const ROW_HEIGHT = 64;

/** Lets browsers skip blocks that are off-screen. For that, they need to know the approximate height. */
const SKIP_OFFSCREEN = {
  contentVisibility: "auto",
  containIntrinsicSize: `auto ${BLOCK_SIZE * ROW_HEIGHT}px`,
} as ViewStyle;

const Block = memo(
  function Block({ rows, onOpen }: { rows: BrelCardTransaction[]; onOpen: Props["onOpen"] }) {
    return (
      <View style={SKIP_OFFSCREEN}>
        {rows.map((tx) => (
          <Row key={tx.id} tx={tx} onOpen={onOpen} />
        ))}
      </View>
    );
  },
  (before, after) =>
    before.onOpen === after.onOpen &&
    before.rows.length === after.rows.length &&
    before.rows.every((tx, index) => tx === after.rows[index]),
);

function Row({ tx, onOpen }: { tx: BrelCardTransaction; onOpen: Props["onOpen"] }) {
  const { colorScheme } = useColorMode();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const color = useTxColor(tx);
  const { title, status } = useTxTexts(tx);
  const isStruck = txNotCharged(tx) && styles.struck;
  const time = toDate(tx.occurred_at);
  const when = time ? format(time, "dd MMM yyyy HH:mm") : tx.occurred_at;
  return (
    <Pressable
      role="button"
      onPress={() => onOpen(tx)}
      style={({ pressed }) => [
        styles.row,
        { borderTopColor: colorScheme.borderSubtle },
        pressed && styles.pressed,
      ]}
    >
      <TxIcon tx={tx} />
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text
            numberOfLines={1}
            style={[styles.title, { color: colorScheme.lightestGray }, isStruck]}
          >
            {title}
          </Text>
          <Text style={[styles.amount, { color }, isStruck, txTopupRefunded(tx) && styles.struck]}>
            {maskValue(txDisplayAmount(tx), isHidden)}
          </Text>
        </View>
        <View style={styles.line}>
          <Text numberOfLines={1} variant="caption" style={styles.meta}>
            {`${status} · ${when}`}
          </Text>
          <Text variant="caption">{tx.currency}</Text>
        </View>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: ROW_HEIGHT,
    paddingVertical: 10,
    borderTopWidth: 1,
  },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  line: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  title: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  amount: { fontFamily: "IBMPlexMono_500", fontSize: 14, lineHeight: 20 },
  meta: { flexShrink: 1 },
  struck: { textDecorationLine: "line-through" },
});
