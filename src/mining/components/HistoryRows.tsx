/*
 * Renders one line of mining history, either a contribution or a payout, from fields that may each
 * be missing. Amounts, heights and dates are turned into text here, with a placeholder where
 * there's no value. Both rows are memoized, so a long list doesn't render them again while their
 * props stay the same. Only the contribution row also runs a timer, because its text depends on
 * the current time.
 */
import { formatDistance } from "date-fns/formatDistance";
import { memo } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useNow } from "@/base/async/useNow";
import { DATE_LOCALES, formatDate } from "@/base/dates/formatDate";
import { useColorMode } from "@/base/settings/useColorMode";
import { clipboardCopy } from "@/base/clipboard/clipboard";
import type { LanguageCode } from "@/i18n/languages";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import { Card } from "./Card";
import { formatKelv, heightText, NOTHING, truncateAddress } from "./format";
import { miningColors } from "./miningColors";

type ContributionProps = {
  startHeight?: number;
  endHeight?: number;
  /** Unix time in seconds. */
  updatedAt?: number;
  /** In KELV, as a decimal string. If it's missing, the amount is converted from base units. */
  decimalKelv?: string;
  /**
   * Used only when there's no decimal amount.
   */
  estimatedOrPayoutBaseUnits?: string;
  sharePercentage?: string;
};

/** The age at the time of rendering, which is why the row renders again every minute. */
const ageOf = (seconds: number, language: LanguageCode) =>
  formatDistance(seconds * 1000, Date.now(), { locale: DATE_LOCALES[language] });

/**
 * "12.500" becomes "12.5", and "3.000" becomes first "3." and then "3". Text without a point is
 * returned as it is, or "100" would turn into "1".
 */
const withoutZeros = (text: string) =>
  text.includes(".") ? text.replace(/0+$/, "").replace(/\.$/, "") : text;

/** What the miners contributed between two blocks, and what that's worth. */
export const ContributionRow = memo(function ContributionRow(row: ContributionProps) {
  const { t, language } = useTranslation("mining");
  const { colorMode, colorScheme } = useColorMode();
  const { startHeight, endHeight, updatedAt, decimalKelv, sharePercentage } = row;
  const units = row.estimatedOrPayoutBaseUnits;
  // The returned time isn't needed. The call is here to render the row every 60,000 ms, since memo
  // would otherwise leave the age standing still.
  useNow(Infinity, 60_000);
  // An empty decimal amount counts as missing, but "0" is a non-empty text and is shown.
  const amount = decimalKelv
    ? withoutZeros(decimalKelv)
    : units === undefined
      ? NOTHING
      : formatKelv(units);
  // The double negation below matters for the time: a plain 0 before && would itself be rendered
  // as text outside a Text component, which React Native doesn't allow.
  return (
    <Card style={styles.row}>
      <View style={styles.left}>
        <Text style={[styles.strong, { color: colorScheme.lightestGray }]}>
          {t("history.blockRange", { start: heightText(startHeight), end: heightText(endHeight) })}
        </Text>
        {!!updatedAt && (
          <Text variant="caption">
            {t("history.updatedAgo", {
              ago: ageOf(updatedAt, language),
            })}
          </Text>
        )}
      </View>
      <View style={styles.right}>
        <Text style={[styles.strong, { color: colorScheme.lightestGray }]}>{`${amount} KELV`}</Text>
        {!!sharePercentage && (
          <Text variant="caption" style={{ color: miningColors[colorMode].accent }}>
            {t("history.share", { pct: sharePercentage })}
          </Text>
        )}
      </View>
    </Card>
  );
});

type PayoutProps = {
  blockHeight?: number;
  amountBaseUnits?: string;
  /**
   * Text that the Date constructor can parse.
   */
  createdAt?: string;
  status?: string;
  transactionId?: string;
};

/**
 * The tone is a key of the mining colors. The texts carry their namespace, and "as const" keeps
 * the literal types that the translation, icon and color lookups need.
 */
const CHIPS = {
  paid: { text: "mining:history.statusPaid", icon: "checkCircle", tone: "success" },
  pending: { text: "mining:history.statusPending", icon: "clock", tone: "warning" },
  failed: { text: "mining:history.statusFailed", icon: "alertCircle", tone: "failure" },
} as const;

/**
 * Case doesn't matter, so "CONFIRMED" and "Paid" both give the paid chip. Any status not named
 * here is shown as failed, so a new one from the pool has to be added.
 */
const chipOf = (status: string) => {
  const known = status.toLowerCase();
  if (known === "confirmed" || known === "paid") return CHIPS.paid;
  return known === "pending" ? CHIPS.pending : CHIPS.failed;
};

/**
 * The transaction ID is shown shortened, and a long press copies it in full. Without an ID, the
 * row has no long-press action.
 */
export const PayoutHistoryRow = memo(function PayoutHistoryRow({
  blockHeight,
  amountBaseUnits,
  createdAt = "",
  status,
  transactionId,
}: PayoutProps) {
  const { t } = useTranslation("mining");
  const { colorMode, colorScheme } = useColorMode();
  const colors = miningColors[colorMode];
  // A missing status shows no chip at all, unlike an unknown one.
  const chip = status ? chipOf(status) : undefined;
  // The fallback only satisfies the type, as the handler is attached only if there's an ID. A
  // failed copy is ignored without a message.
  const copy = () => void clipboardCopy(transactionId ?? "").catch(() => undefined);
  return (
    <Pressable onLongPress={transactionId ? copy : undefined}>
      <Card style={styles.row}>
        <View style={styles.left}>
          <Text style={[styles.strong, { color: colorScheme.lightestGray }]}>
            {formatDate({ date: new Date(createdAt), lng: "en-US" }) || NOTHING}
          </Text>
          <Text variant="caption">{`Block ${heightText(blockHeight)}`}</Text>
          {!!transactionId && (
            <Text variant="caption" style={styles.txid}>
              {truncateAddress(transactionId)}
            </Text>
          )}
        </View>
        <View style={styles.right}>
          <Text style={[styles.strong, { color: colors.success }]}>
            {amountBaseUnits === undefined ? NOTHING : `+${formatKelv(amountBaseUnits)} KELV`}
          </Text>
          {chip && (
            <View style={styles.chip}>
              <LineIcon name={chip.icon} size={13} color={colors[chip.tone]} />
              <Text style={[styles.chipText, { color: colors[chip.tone] }]}>{t(chip.text)}</Text>
            </View>
          )}
        </View>
      </Card>
    </Pressable>
  );
});

/**
 * The left column takes the free width, and the right one may shrink, so that long amounts wrap
 * instead of overflowing.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", justifyContent: "space-between", gap: 12, marginBottom: 8 },
  left: { flex: 1, gap: 2 },
  right: { flexShrink: 1, alignItems: "flex-end", gap: 4 },
  strong: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  txid: { fontFamily: "IBMPlexMono" },
  chip: { flexDirection: "row", alignItems: "center", gap: 4 },
  chipText: {
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 14,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
});
