import { useRoute, type RouteProp } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { formatNumber } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import type { BrelRemitPayoutRecord } from "../../client/remitCalls";
import { useFocusInvalidate } from "../../client/useFocusInvalidate";
import { useRefreshByUser } from "@/ui/refresh/useRefreshByUser";
import { Hint, Section } from "../../components/Section";
import { remitQueries, useRemitQuery, useRemitQueryScope } from "../access/remitQueries";
import { remitTime } from "../access/remitTime";
import { remitFailureText } from "../form/remitMessage";
import { BrelRemitScreenShell, ForSignedIn } from "../components/BrelRemitScreenShell";
import { ErrorWithRetry, RemitQueryBoundary } from "../components/RemitQueryBoundary";
import { BrelRemitRFIPanel } from "../payout/BrelRemitRFIPanel";
import { BrelRemitStatusBadge } from "../payout/BrelRemitStatusBadge";
import {
  isRemitStatus,
  REMIT_PAYOUT_POLL_MS,
  REMIT_STATUS_COPY_KEY,
  remitPayoutSettled,
} from "../payout/payoutStatus";
import { corridorLabel } from "../send/corridorLabels";
import { rateText } from "../send/rateText";
import type { RemitRoutes } from "./routes";

/** Shows a payout, and refetches it until it's settled. */
export function BrelRemitPayoutDetail() {
  const { t } = useTranslation("remit");
  const { payoutId } = useRoute<RouteProp<RemitRoutes, "brelRemitPayout">>().params;
  const { credentialed } = useRemitQueryScope();
  const symbol = useRemitQuery(remitQueries.settings).data?.tovi_symbol || "TOVI";
  const query = useRemitQuery(remitQueries.payout(payoutId), {
    pollInterval: (last) =>
      last && !remitPayoutSettled(last.status) ? REMIT_PAYOUT_POLL_MS : undefined,
  });
  useFocusInvalidate([["remit", "payout", payoutId]]);
  const { isRefetchingByUser, refetchByUser } = useRefreshByUser(query.refetch);
  const payout = query.data;
  return (
    <BrelRemitScreenShell
      refreshing={isRefetchingByUser}
      onRefresh={credentialed ? () => void refetchByUser() : undefined}
    >
      <ForSignedIn>
        <Section>
          {payout && query.isError ? (
            <ErrorWithRetry
              text={remitFailureText(t, query.error)}
              isBusy={query.isFetching}
              onRetry={() => void query.refetch()}
            />
          ) : (
            <RemitQueryBoundary needs={[query]}>
              {payout && <Payout payout={payout} symbol={symbol} />}
            </RemitQueryBoundary>
          )}
        </Section>
        {payout?.rfi_infos && payout.rfi_infos.length > 0 && <BrelRemitRFIPanel payout={payout} />}
      </ForSignedIn>
    </BrelRemitScreenShell>
  );
}

function Payout({ payout, symbol }: { payout: BrelRemitPayoutRecord; symbol: string }) {
  const { t } = useTranslation("remit");
  const { colorScheme } = useColorMode();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const { status, payout_currency: currency = "" } = payout;
  const amount = (value: string | undefined) => maskValue(formatNumber(value), isHidden);
  const tokens = (value: string | undefined) =>
    value && maskValue(`${formatNumber(value)} ${symbol}`, isHidden);
  const rows = [
    { caption: "payout.reference", value: payout.reference, mono: true },
    { caption: "payout.providerReference", value: payout.provider_reference, mono: true },
    { caption: "payout.destination", value: corridorLabel(payout) },
    { caption: "payout.spent", value: tokens(payout.entered_tovi) },
    { caption: "payout.fee", value: tokens(payout.fee_tovi) },
    { caption: "payout.rate", value: rateText(t, payout) },
    { caption: "payout.created", value: remitTime(payout.created_at) },
    {
      caption: "payout.resolvedBySupport",
      value: payout.resolved_by_support && remitTime(payout.resolved_at || payout.updated_at),
    },
  ] as const;
  const strong = { color: colorScheme.lightestGray };
  return (
    <>
      <View style={styles.top}>
        <Text variant="caption" style={styles.caption}>
          {t("payout.receiverGets")}
        </Text>
        <BrelRemitStatusBadge status={status} />
      </View>
      <Text selectable style={[styles.amount, strong]}>
        {`${amount(payout.receiver_gets)} ${currency}`}
      </Text>
      {isRemitStatus(status) && (
        <Text variant="body">{t(REMIT_STATUS_COPY_KEY[status], { symbol })}</Text>
      )}
      <Hint>{t(payout.locked ? "payout.held" : "payout.released", { symbol })}</Hint>
      <View style={[styles.grid, { borderTopColor: colorScheme.borderSubtle }]}>
        {rows.map(
          ({ caption, value, ...style }) =>
            value && (
              <View key={caption} style={styles.cell}>
                <Text variant="caption">{t(caption)}</Text>
                <Text
                  selectable
                  variant={"mono" in style ? "mono" : "body"}
                  style={[styles.value, strong]}
                >
                  {value}
                </Text>
              </View>
            ),
        )}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  top: { flexDirection: "row", justifyContent: "space-between", alignItems: "center", gap: 12 },
  caption: { flexShrink: 1, textTransform: "uppercase", letterSpacing: 1 },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 26, lineHeight: 34 },
  grid: { flexDirection: "row", flexWrap: "wrap", rowGap: 14, paddingTop: 14, borderTopWidth: 1 },
  cell: { width: "50%", paddingRight: 12, gap: 2 },
  value: { overflowWrap: "anywhere" } as object,
});
