/*
 * Shows a memo in a card that switches between a short and a full form when pressed. If
 * memoEntries finds entries, the short form is a summary of up to three lines and the full form
 * has one text per entry. Otherwise the base64 memo is turned into hex, which is shortened while
 * collapsed.
 */
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { TRANSACTION_MEMO_MIN_LENGTH } from "@/base/config/constants";
import { base64ToHexString, truncateTXMemoData } from "@/base/memo/memo";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { Text } from "@/ui/text/Text";
import { memoEntries, memoSummary } from "../../payment/confirm/memoEntries";

/** A payment's memo: its entries if it's a JSON object, otherwise its bytes in hex. */
export function TxMemoSection({ txMemo }: { txMemo: string }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  // Stays false for a memo that can't expand, because the Pressable is disabled then.
  const [isExpanded, setIsExpanded] = useState(false);
  const entries = memoEntries(txMemo);
  // The length is that of the base64 text, not of the hex shown: 8 characters without padding are
  // 6 bytes, thus 12 hex digits.
  const canExpand = entries.length > 0 || txMemo.length > TRANSACTION_MEMO_MIN_LENGTH;

  // Called only if there are no entries. A memo that can't expand is shown whole, since nothing
  // would let the user see the rest.
  const bytes = () => {
    const hex = base64ToHexString(txMemo);
    return isExpanded || !canExpand ? hex : truncateTXMemoData(hex);
  };
  return (
    <SummaryCard label={t("transactionSummary.memoData")}>
      <Pressable
        role="button"
        disabled={!canExpand}
        aria-expanded={isExpanded}
        onPress={() => setIsExpanded(!isExpanded)}
        style={({ pressed }) => [styles.memo, pressed && styles.pressed]}
      >
        {entries.length === 0 ? (
          <Text style={styles.text}>{bytes()}</Text>
        ) : isExpanded ? (
          <View>
            {entries.map(({ key, text }) => (
              <Text key={key} style={styles.text}>
                {key}: {text}
              </Text>
            ))}
          </View>
        ) : (
          <Text numberOfLines={3} style={styles.text}>
            {memoSummary(entries)}
          </Text>
        )}
        {canExpand && (
          <Text style={[styles.text, { color: colorScheme.lightBlue }]}>
            {t(isExpanded ? "transactionSummary.seeLess" : "transactionSummary.viewDetails")}
          </Text>
        )}
      </Pressable>
    </SummaryCard>
  );
}

/**
 * At the default text size, a lone line takes 18 + 2 × 8 = 34, so minHeight stretches it to 44.
 */
const styles = StyleSheet.create({
  memo: { minHeight: 44, justifyContent: "center", paddingVertical: 8, gap: 4 },
  text: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 18 },
  pressed: { opacity: 0.6 },
});
