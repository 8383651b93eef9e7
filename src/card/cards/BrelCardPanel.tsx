import { format } from "date-fns/format";
import { useEffect, useMemo, useState, type RefObject } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { GradientFill } from "@/ui/gradient/GradientFill";
import { NetworkRetry } from "@/ui/history/NetworkRetry";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { Answered } from "@/ui/loading/Answered";
import { RADIUS } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import {
  BREL_FREEZE_REASON_FAILED_AUTHS,
  BREL_FROZEN_BY_USER,
  BREL_INTENT_FAILED,
  BREL_INTENT_PENDING,
  BREL_INTENT_REFUNDED,
  BREL_WD_FAILED,
  BREL_WD_FORWARDING,
  BREL_WD_PENDING,
  type BrelCard,
  type BrelCardTransaction,
  type BrelTopupSettings,
} from "../client/answers";
import { brelListTopupIntents, brelListWithdrawIntents } from "../client/cardCalls";
import { brelFailure, useBrelCardBaseURL } from "../client/cardClient";
import { CARD_FAST_POLL_MS, CARD_POLL_MS, useBrelQuery } from "../client/cardQueries";
import { BrelHistoryFilterDrawer } from "../history/BrelHistoryFilterDrawer";
import { BrelTxDetailModal } from "../history/BrelTxDetailModal";
import { brelHistoryRange, inOrder, startOf, type Day } from "../history/historyRange";
import { HistoryRows } from "../history/HistoryRows";
import { CARD_ACTION_GRADIENT_DARK, CARD_ACTION_GRADIENT_LIGHT } from "../look/gradients";
import { Section } from "../look/Section";
import { brelPrincipalTovi } from "../topup/topupQuote";
import { useCardHistory, withRefunds } from "./useCardHistory";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = {
  card: BrelCard;
  toviSymbol: string;
  topupSettings: BrelTopupSettings | undefined;
  error: string | undefined;
  onTopup: () => void;
  onWithdraw: () => void;
  onFreeze: () => void;
  onUnfreeze: () => void;
  /** The card is being frozen or unfrozen. */
  pending: boolean;
  /** Gets what loads the next page of the history. */
  loadMoreRef: RefObject<(() => void) | undefined>;
  active: boolean;
};

/** What can be done with a card, what is under way, and what it was used for. */
export function BrelCardPanel({
  card,
  toviSymbol,
  topupSettings,
  error,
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
  const [every, setEvery] = useState(CARD_POLL_MS);
  const range = useMemo(() => brelHistoryRange(fromDay, toDay), [fromDay, toDay]);
  const baseUrl = useBrelCardBaseURL();

  const polled = { isActive: active, every };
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

  const isActive = card.status === "ACTIVE";
  const isFrozen = card.status === "FROZEN";
  const isOwnFreeze = isFrozen && card.frozen_by === BREL_FROZEN_BY_USER;
  const isAutoFrozen = isFrozen && card.freeze_reason === BREL_FREEZE_REASON_FAILED_AUTHS;

  const topups = (intents.data ?? []).filter(
    ({ status, funded_at: funded }) =>
      status === BREL_INTENT_FAILED || (status === BREL_INTENT_PENDING && funded !== undefined),
  );
  const leaving = withdrawals.data ?? [];
  const isBusy =
    !isActive ||
    topups.length > 0 ||
    leaving.length > 0 ||
    loaded.some(({ status }) => status === "pending" || status === "unknown");
  const wanted = isBusy ? CARD_FAST_POLL_MS : CARD_POLL_MS;
  if (every !== wanted) setEvery(wanted);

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
      <View style={styles.actions}>
        <Action icon="plus" label={t("cards.topup")} disabled={!isActive} onPress={onTopup} />
        <Action
          icon="arrowUp"
          label={t("cards.withdraw")}
          disabled={!isActive}
          onPress={onWithdraw}
        />
        <Action
          icon={isOwnFreeze ? "unlock" : "lock"}
          label={t(
            isOwnFreeze ? "cards.unfreeze" : isFrozen ? "cardStatus.FROZEN" : "cards.freeze",
          )}
          isBusy={pending}
          disabled={pending || !(isActive || isOwnFreeze)}
          onPress={isOwnFreeze ? onUnfreeze : onFreeze}
        />
      </View>
      {isAutoFrozen && <BalanceNotice tone="warning" message={t("freeze.autoFrozen")} />}
      {isFrozen && !isOwnFreeze && <BalanceNotice tone="warning" message={t("freeze.bySupport")} />}
      {topups.length > 0 && (
        <Section title={t("topups.title")}>
          {topups.map(({ id, status, display_amount: sent, fail_reason: why }) => {
            const amount = brelPrincipalTovi(sent, topupSettings) ?? sent ?? "-";
            const hasFailed = status === BREL_INTENT_FAILED;
            return (
              <Underway
                key={id}
                symbol={toviSymbol}
                title={`${amount} ${toviSymbol}`}
                hasFailed={hasFailed}
                status={hasFailed ? (why ?? t("topups.failed")) : t("topups.awaitingDeposit")}
              />
            );
          })}
        </Section>
      )}
      {leaving.length > 0 && (
        <Section title={t("withdrawals.title")}>
          {leaving.map(({ id, status, payout_tovi: payout = "-", fail_reason: why }) => {
            const hasFailed = status === BREL_WD_FAILED;
            return (
              <Underway
                key={id}
                symbol={toviSymbol}
                title={t("own:cardReceiving", { amount: `${payout} ${toviSymbol}` })}
                hasFailed={hasFailed}
                status={hasFailed ? (why ?? t("withdrawals.failed")) : t("withdrawals.sending")}
              />
            );
          })}
        </Section>
      )}
      <Section>
        <HistoryHeader
          fromDay={fromDay}
          toDay={toDay}
          isFiltering={isFiltering}
          onFilter={() => setIsFiltering(true)}
        />
        <Answered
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
        </Answered>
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

type ActionProps = {
  icon: LineIconName;
  label: string;
  disabled: boolean;
  isBusy?: boolean;
  onPress: () => void;
};

function Action({ icon, label, disabled, isBusy = false, onPress }: ActionProps) {
  const { colorMode, colorScheme } = useColorMode();
  const colors = colorMode === "dark" ? CARD_ACTION_GRADIENT_DARK : CARD_ACTION_GRADIENT_LIGHT;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={isBusy}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.action,
        { borderColor: colorScheme.borderSubtle },
        disabled && styles.resting,
        pressed && styles.pressed,
      ]}
    >
      <GradientFill colors={colors} direction="diagonal" />
      {/* A bare drawing would lie below the ground. */}
      <View>
        {isBusy ? (
          <LoadingIndicator size="small" color={colorScheme.lightBlue} />
        ) : (
          <LineIcon name={icon} size={20} color={colorScheme.lightBlue} />
        )}
      </View>
      <FittedText align="center" style={[styles.actionText, { color: colorScheme.lightestGray }]}>
        {label}
      </FittedText>
    </Pressable>
  );
}

type UnderwayProps = { symbol: string; title: string; status: string; hasFailed: boolean };

function Underway({ symbol, title, status, hasFailed }: UnderwayProps) {
  const { colorScheme } = useColorMode();
  const dot = { backgroundColor: hasFailed ? colorScheme.redPrimary : colorScheme.primary };
  return (
    <View style={styles.underway}>
      <TokenIcon symbol={symbol} size={26} />
      <View style={styles.texts}>
        <Text style={[styles.title, { color: colorScheme.lightestGray }]}>{title}</Text>
        <View style={styles.status}>
          <View style={[styles.dot, dot]} />
          <Text variant="caption" style={styles.shrinks}>
            {status}
          </Text>
        </View>
      </View>
    </View>
  );
}

type HeaderProps = { fromDay: Day; toDay: Day; isFiltering: boolean; onFilter: () => void };

const shown = (day: Day) => (day ? format(startOf(day), "dd MMM yyyy") : "");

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
        <IconTouch aria-label={t("history.filters")} aria-expanded={isFiltering} onPress={onFilter}>
          <LineIcon
            name="filter"
            size={20}
            color={hasRange ? colorScheme.primary : colorScheme.text}
          />
        </IconTouch>
      </View>
      {hasRange && <Text variant="caption">{`${shown(fromDay)} – ${shown(toDay)}`.trim()}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  actions: { flexDirection: "row", gap: 8 },
  action: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    minHeight: 68,
    padding: 8,
    overflow: "hidden",
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  resting: { opacity: 0.58 },
  pressed: { opacity: 0.6 },
  actionText: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
  underway: { flexDirection: "row", alignItems: "center", gap: 12 },
  texts: { flex: 1, gap: 2 },
  title: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  status: { flexDirection: "row", alignItems: "center", gap: 6 },
  shrinks: { flexShrink: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  heading: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 24 },
  spinner: { padding: 16 },
  empty: { paddingVertical: 16, textAlign: "center" },
});
