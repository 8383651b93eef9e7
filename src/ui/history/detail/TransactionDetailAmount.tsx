import { StyleSheet, View } from "react-native";
import { formatDate } from "@/base/dates/formatDate";
import { toDate } from "@/base/dates/txDateTime";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LoadingIndicator } from "../../loading/LoadingIndicator";
import { BalanceEyeToggle } from "../../preferences/BalanceEyeToggle";
import { maskValue } from "../../preferences/maskValue";
import { useUIPreferencesStore } from "../../preferences/useUIPreferencesStore";
import { FittedText } from "../../text/FittedText";
import { StatusBadge } from "../../text/StatusBadge";
import { Text } from "../../text/Text";
import { StatusIcon } from "../StatusIcon";
import {
  isPendingTransactionStatus,
  TRANSACTION_COLOR,
  TRANSACTION_TEXT,
  type TransactionStatus,
} from "../transactionStatus";

type Props = {
  status: TransactionStatus;
  /** With its sign. */
  amountDisplay: string;
  symbol: string;
  timestamp: number | string | undefined;
  /** The outcome according to the chain, or null while it's unknown. If omitted, it follows from `status`. */
  outcome?: TransactionOutcome | null;
  /** The outcome is still being requested from the chain. */
  isAsking?: boolean;
  /** Replaces the text for `status`. */
  title?: string;
};

export type TransactionOutcome = "success" | "unconfirmed" | "failed";

/** The top of a transaction's page: what it did, and whether it succeeded. */
export function TransactionDetailAmount({
  status,
  amountDisplay,
  symbol,
  timestamp,
  outcome = isPendingTransactionStatus(status) ? "unconfirmed" : "success",
  isAsking = false,
  title,
}: Props) {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const color = TRANSACTION_COLOR[colorMode][status];
  const date = toDate(timestamp);
  return (
    <View style={styles.head}>
      <View style={styles.top}>
        <StatusIcon status={status} />
        <Text style={[styles.status, { color }]}>{title ?? t(TRANSACTION_TEXT[status])}</Text>
        <BalanceEyeToggle color={colorScheme.lightestGray} />
        <View style={styles.end}>
          {isAsking ? <LoadingIndicator /> : outcome && <Outcome outcome={outcome} />}
        </View>
      </View>
      <View style={styles.line}>
        <FittedText style={[styles.amount, { color }]}>
          {maskValue(amountDisplay, isHidden)}
        </FittedText>
        <Text numberOfLines={1} style={[styles.symbol, { color }]}>
          {symbol}
        </Text>
      </View>
      {/* Reserves space for the line while the time is still loading. */}
      <Text variant="body">
        {date ? formatDate({ date, lng: "en-US", formatTemplate: "dd MMM yyyy, h:mm a" }) : " "}
      </Text>
    </View>
  );
}

const BADGES = {
  success: {
    text: "wallet:transactionDetails.success",
    tone: "RECEIVED",
    ground: "rgba(103, 164, 33, 0.08)",
  },
  unconfirmed: {
    text: "wallet:send.unconfirmed",
    tone: "RECEIVING",
    ground: "rgba(255, 192, 67, 0.10)",
  },
  failed: {
    text: "otherAssets:transactionDetails.failed",
    tone: "FAILED",
    ground: "rgba(225, 25, 0, 0.10)",
  },
} as const;

function Outcome({ outcome }: { outcome: TransactionOutcome }) {
  const { t } = useTranslation();
  const { colorMode } = useColorMode();
  const { text, tone, ground } = BADGES[outcome];
  const color = TRANSACTION_COLOR[colorMode][tone];
  return (
    <StatusBadge color={color} backgroundColor={ground}>
      {t(text)}
    </StatusBadge>
  );
}

const styles = StyleSheet.create({
  head: { gap: 8 },
  top: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 8 },
  status: {
    flexShrink: 1,
    marginLeft: 4,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 14,
    lineHeight: 20,
    letterSpacing: 0.6,
    textTransform: "uppercase",
  },
  end: { marginLeft: "auto" },
  line: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", columnGap: 8 },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 36, lineHeight: 48 },
  symbol: { fontFamily: "SpaceGrotesk_500", fontSize: 18, lineHeight: 26 },
});
