import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { FilterRow } from "@/ui/buttons/FilterRow";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { REMIT_STATUSES } from "../../client/remitCalls";
import { useFocusInvalidate } from "../../client/useFocusInvalidate";
import { useRefreshByUser } from "@/ui/refresh/useRefreshByUser";
import { Section } from "../../components/Section";
import { remitQueries, useRemitQuery, useRemitQueryScope } from "../access/remitQueries";
import { remitFailureText } from "../form/remitMessage";
import { BrelRemitScreenShell, ForSignedIn } from "../components/BrelRemitScreenShell";
import { ErrorWithRetry, RemitQueryBoundary } from "../components/RemitQueryBoundary";
import { BrelRemitPayoutCard } from "../payout/BrelRemitPayoutCard";
import { REMIT_STATUS_KEY } from "../payout/payoutStatus";

const PAGE_SIZE = 20;
const FILTERS: readonly (readonly [status: string, caption: TextKey])[] = [
  ["", "remit:history.all"],
  ...REMIT_STATUSES.map((status) => [status, REMIT_STATUS_KEY[status]] as const),
];

/** The user's payouts, page by page. */
export function BrelRemitHistory() {
  const { t } = useTranslation("remit");
  const navigation = useNavigation();
  const { credentialed } = useRemitQueryScope();
  const [{ status, page }, setShown] = useState({ status: "", page: 1 });
  const symbol = useRemitQuery(remitQueries.settings).data?.tovi_symbol || "TOVI";
  const query = useRemitQuery(
    remitQueries.payouts({ status: status || undefined, page, page_size: PAGE_SIZE }),
    { keepsLast: true },
  );
  useFocusInvalidate([["remit", "payouts"]]);
  const { isRefetchingByUser, refetchByUser } = useRefreshByUser(query.refetch);

  const { items = [], page: shownPage = page, total_pages: total = 1 } = query.data ?? {};
  const turnTo = (next: number) => setShown({ status, page: next });
  return (
    <BrelRemitScreenShell
      refreshing={isRefetchingByUser}
      onRefresh={credentialed ? () => void refetchByUser() : undefined}
    >
      <ForSignedIn>
        <View style={styles.filters}>
          <FilterRow
            filters={FILTERS.map(([value, caption]) => ({ value, label: t(caption) }))}
            selected={status}
            onSelect={(value) => setShown({ status: value, page: 1 })}
            style={styles.chips}
          />
        </View>
        <Section>
          {query.data && query.isError ? (
            <ErrorWithRetry
              text={remitFailureText(t, query.error)}
              isBusy={query.isFetching}
              onRetry={() => void query.refetch()}
            />
          ) : (
            <RemitQueryBoundary
              needs={[query]}
              isEmpty={items.length === 0}
              empty={<Text variant="body">{t("history.empty")}</Text>}
            >
              <View>
                {items.map((payout, index) => (
                  <BrelRemitPayoutCard
                    key={payout.id}
                    payout={payout}
                    symbol={symbol}
                    last={index === items.length - 1}
                    onPress={() => navigation.navigate("brelRemitPayout", { payoutId: payout.id })}
                  />
                ))}
              </View>
            </RemitQueryBoundary>
          )}
        </Section>
        {total > 1 && (
          <Section>
            <Text variant="body">{t("history.page", { page: shownPage, total })}</Text>
            <View style={styles.pager}>
              <Button
                color="darker"
                disabled={page <= 1 || query.isFetching}
                onPress={() => turnTo(Math.max(1, page - 1))}
                style={styles.turn}
              >
                {t("history.newer")}
              </Button>
              <Button
                color="darker"
                disabled={page >= total || query.isFetching}
                onPress={() => turnTo(page + 1)}
                style={styles.turn}
              >
                {t("history.older")}
              </Button>
            </View>
          </Section>
        )}
      </ForSignedIn>
    </BrelRemitScreenShell>
  );
}

const styles = StyleSheet.create({
  filters: { marginHorizontal: -SCREEN_PADDING },
  chips: { paddingHorizontal: SCREEN_PADDING },
  pager: { flexDirection: "row", gap: 12 },
  turn: { flex: 1 },
});
