import { format } from "date-fns/format";
import { useEffect, useMemo, useState, type RefObject } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { NetworkRetry } from "@/ui/history/NetworkRetry";
import { LineIcon } from "@/ui/icons/LineIcon";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { Text } from "@/ui/text/Text";
import {
  BREL_INTENT_FAILED,
  BREL_INTENT_PENDING,
  BREL_INTENT_REFUNDED,
  BREL_WD_FAILED,
  BREL_WD_FORWARDING,
  BREL_WD_PENDING,
  type BrelCard,
  type BrelCardTransaction,
  type BrelTopupSettings,
} from "../client/cardSchemas";
import { brelListTopupIntents, brelListWithdrawIntents } from "../client/cardCalls";
import { brelFailure, useBrelCardBaseURL } from "../client/cardClient";
import { CARD_FAST_POLL_MS, CARD_POLL_MS, useBrelQuery } from "../client/cardQueries";
import { BrelHistoryFilterDrawer } from "../history/BrelHistoryFilterDrawer";
import { BrelTxDetailModal } from "../history/BrelTxDetailModal";
import { brelHistoryRange, inOrder, startOf, type Day } from "../history/historyRange";
import { HistoryRows } from "../history/HistoryRows";
import { Section } from "../components/Section";
import { CardActions } from "./CardActions";
import { PendingTransfers } from "./PendingTransfers";
import { useCardHistory, withRefunds } from "./useCardHistory";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = {
  card: BrelCard;
  toviSymbol: string;
  topupSettings: BrelTopupSettings | undefined;
  error: string | undefined;
  /** The issuer's page is ready, but the browser opens it only on another press. */
  isPageReady: boolean;
  onTopup: () => void;
  onWithdraw: () => void;
  onFreeze: () => void;
  onUnfreeze: () => void;
  /** The card is being frozen or unfrozen. */
  pending: boolean;
  /** Set to a function that loads the next page of the history. */
  loadMoreRef: RefObject<(() => void) | undefined>;
  active: boolean;
};

/** A card's actions, its pending top-ups and withdrawals, and its history. */
export function BrelCardPanel({
  card,
  toviSymbol,
  topupSettings,
  error,
  isPageReady,
  onTopup,
  onWithdraw,
  onFreeze,
  onUnfreeze,
  pending,
  loadMoreRef,
  active,
}: Props) {
  const { t } = useTranslation("card");
  const [opened, setOpened] = useState<BrelCardTransaction>();
  const [isFiltering, setIsFiltering] = useState(false);
  const [[fromDay, toDay], setDays] = useState<[Day, Day]>(["", ""]);
  const [pollInterval, setPollInterval] = useState(CARD_POLL_MS);
  const range = useMemo(() => brelHistoryRange(fromDay, toDay), [fromDay, toDay]);
  const baseUrl = useBrelCardBaseURL();

  const polled = { isActive: active, pollInterval };
  const { query: history, loaded } = useCardHistory({ card, range, ...polled });
  const intents = useBrelQuery({
    key: ["intents", card.id, baseUrl],
    read: () =>
      brelListTopupIntents(card.id, [
        BREL_INTENT_PENDING,
        BREL_INTENT_FAILED,
        BREL_INTENT_REFUNDED,
      ]),
    ...polled,
  });
  const withdrawals = useBrelQuery({
    key: ["wdIntents", card.id, baseUrl],
    read: () =>
      brelListWithdrawIntents(card.id, [BREL_WD_PENDING, BREL_WD_FORWARDING, BREL_WD_FAILED]),
    ...polled,
  });

  const topups = (intents.data ?? []).filter(
    ({ status, funded_at: funded }) =>
      status === BREL_INTENT_FAILED || (status === BREL_INTENT_PENDING && funded !== undefined),
  );
  const pendingWithdrawals = withdrawals.data ?? [];
  const isBusy =
    card.status !== "ACTIVE" ||
    topups.length > 0 ||
    pendingWithdrawals.length > 0 ||
    loaded.some(({ status }) => status === "pending" || status === "unknown");
  const wanted = isBusy ? CARD_FAST_POLL_MS : CARD_POLL_MS;
  if (pollInterval !== wanted) setPollInterval(wanted);

  const { hasNextPage, isFetchingNextPage, fetchNextPage } = history;
  useEffect(() => {
    loadMoreRef.current = () => {
      if (hasNextPage && !isFetchingNextPage) void fetchNextPage();
    };
    return () => {
      loadMoreRef.current = undefined;
    };
  }, [loadMoreRef, hasNextPage, isFetchingNextPage, fetchNextPage]);

  const hasRange = !!(fromDay || toDay);
  const rows = withRefunds(loaded, intents.data ?? [], {
    range,
    symbol: toviSymbol,
    hasMore: hasNextPage,
  });
  return (
    <>
      {error && <FieldMessage>{error}</FieldMessage>}
      {isPageReady && <FieldMessage tone="warning">{t("own:pageReady")}</FieldMessage>}
      <CardActions
        card={card}
        isBusy={pending}
        onTopup={onTopup}
        onWithdraw={onWithdraw}
        onFreeze={onFreeze}
        onUnfreeze={onUnfreeze}
      />
      <PendingTransfers
        topups={topups}
        withdrawals={pendingWithdrawals}
        toviSymbol={toviSymbol}
        topupSettings={topupSettings}
      />
      <Section>
        <HistoryHeader
          fromDay={fromDay}
          toDay={toDay}
          isFiltering={isFiltering}
          onFilter={() => setIsFiltering(true)}
        />
        <QueryBoundary
          needs={[history]}
          describe={(failure) => brelFailure(failure).detail}
          failed={(retry) => <NetworkRetry onRetry={retry} />}
          loading={
            <LoadingIndicator size="small" color={AppColors.primary} style={styles.spinner} />
          }
          isEmpty={rows.length === 0}
          empty={
            <Text variant="body" style={styles.empty}>
              {t(hasRange ? "history.emptyRange" : "history.empty")}
            </Text>
          }
        >
          <View>
            <HistoryRows transactions={rows} onOpen={setOpened} />
          </View>
          {isFetchingNextPage && (
            <LoadingIndicator size="small" color={AppColors.primary} style={styles.spinner} />
          )}
        </QueryBoundary>
      </Section>
      <BrelHistoryFilterDrawer
        visible={isFiltering}
        fromDay={fromDay}
        toDay={toDay}
        onClose={() => setIsFiltering(false)}
        onConfirm={(from, to) => {
          setDays(inOrder(from, to));
          setIsFiltering(false);
        }}
      />
      <BrelTxDetailModal
        transaction={opened}
        toviSymbol={toviSymbol}
        onClose={() => setOpened(undefined)}
      />
    </>
  );
}

type HeaderProps = { fromDay: Day; toDay: Day; isFiltering: boolean; onFilter: () => void };

const formatDay = (day: Day) => (day ? format(startOf(day), "dd MMM yyyy") : "");

function HistoryHeader({ fromDay, toDay, isFiltering, onFilter }: HeaderProps) {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  const hasRange = !!(fromDay || toDay);
  return (
    <View>
      <View style={styles.header}>
        <Text role="heading" style={[styles.heading, { color: colorScheme.lightestGray }]}>
          {t("history.title")}
        </Text>
        <IconTouch
          aria-label={t("history.filters")}
          aria-expanded={isFiltering}
          style={styles.filter}
          onPress={onFilter}
        >
          <LineIcon
            name="filter"
            size={20}
            color={hasRange ? colorScheme.primary : colorScheme.text}
          />
        </IconTouch>
      </View>
      {hasRange && (
        <Text variant="caption">{`${formatDay(fromDay)} – ${formatDay(toDay)}`.trim()}</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  heading: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 24 },
  // Lines up the icon, not its touch area, with the right edge of the rows below.
  filter: { marginRight: -14 },
  spinner: { padding: 16 },
  empty: { paddingVertical: 16, textAlign: "center" },
});
