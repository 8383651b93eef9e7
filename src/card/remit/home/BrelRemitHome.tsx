import { useIsFocused, useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { NvtSpendWaitNotice } from "@/chain/tokens/form/NvtSpendWaitNotice";
import { Button } from "@/ui/buttons/Button";
import { CoinCard, CoinCardAmount, coinCardStyle, KELV_GRADIENT } from "@/ui/home/CoinCard";
import { HomeActionRow, type HomeAction } from "@/ui/home/HomeActionRow";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import { AddedNetworkNotice } from "@/user/accounts/AddedNetworkNotice";
import { useIsOnAddedNetwork } from "@/user/accounts/useUserStore";
import { brelRefreshDeposits } from "../../client/cardCalls";
import { useFocusInvalidate } from "../../client/useFocusInvalidate";
import { useRefreshByUser } from "@/ui/refresh/useRefreshByUser";
import { Hint } from "../../components/Section";
import {
  refreshRemit,
  remitQueries,
  useRemitQuery,
  useRemitQueryScope,
} from "../access/remitQueries";
import { useBrelRemitSettings } from "../access/useBrelRemitSettings";
import { useRemitPaymentToken } from "../access/useRemitPaymentToken";
import { remitFailureText } from "../form/remitMessage";
import { senderIdExpired } from "../intent/intentPhase";
import { BrelRemitBanner } from "../components/BrelRemitBanner";
import { BrelRemitScreenShell, ForSignedIn } from "../components/BrelRemitScreenShell";
import { ErrorWithRetry, RemitQueryBoundary } from "../components/RemitQueryBoundary";
import { OpenIntentChip } from "./BrelRemitIntentChip";

/** The part of the card tab for sending money abroad. */
export function BrelRemitHome({ embedded = false }: { embedded?: boolean }) {
  const { credentialed } = useRemitQueryScope();
  useFocusInvalidate([
    ["remit", "intents"],
    ["remit", "sender"],
  ]);
  const { isRefetchingByUser, refetchByUser } = useRefreshByUser(async () => {
    await brelRefreshDeposits().catch(() => undefined);
    await refreshRemit();
  });
  return (
    <BrelRemitScreenShell
      tabClearance={embedded}
      refreshing={isRefetchingByUser}
      onRefresh={credentialed ? () => void refetchByUser() : undefined}
    >
      <ForSignedIn>
        <Content />
      </ForSignedIn>
    </BrelRemitScreenShell>
  );
}

function Content() {
  const { t } = useTranslation("remit");
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const { query, settings, enabled, gated, visible } = useBrelRemitSettings();
  const token = useRemitPaymentToken(isFocused);
  const sender = useRemitQuery(remitQueries.sender, { enabled: isFocused, isActive: isFocused });
  const isOnAddedNetwork = useIsOnAddedNetwork();
  const isExpired = senderIdExpired(sender.data);
  const symbol = settings?.tovi_symbol || token.item?.symbol || "TOVI";

  const history: HomeAction = {
    key: "history",
    label: t("home.history"),
    icon: "history",
    onPress: () => navigation.navigate("brelRemitHistory"),
  };
  return (
    <>
      <OpenIntentChip isActive={isFocused} />
      <RemitQueryBoundary needs={gated ? [] : [query]}>
        {gated ? (
          <BrelRemitBanner tone="info">{t("home.unavailable")}</BrelRemitBanner>
        ) : (
          !enabled && <BrelRemitBanner tone="info">{t("home.disabledBody")}</BrelRemitBanner>
        )}
      </RemitQueryBoundary>
      {visible ? (
        <>
          <BalanceCard token={token} symbol={symbol} rate={settings?.tovi_to_usd_rate} />
          <HomeActionRow
            actions={[
              {
                key: "sender",
                label: t("home.senderDetails"),
                icon: "account",
                onPress: () => navigation.navigate("brelRemitSender"),
              },
              {
                key: "payees",
                label: t("home.payees"),
                icon: "accounts",
                onPress: () => navigation.navigate("brelRemitPayees"),
              },
              history,
            ]}
          />
          <AddedNetworkNotice text="own:addedNetwork.card" />
          <Button
            disabled={!sender.data?.set || isExpired || isOnAddedNetwork}
            onPress={() => navigation.navigate("brelRemitSend")}
          >
            {t("entry.title")}
          </Button>
          {sender.data?.set === false && <Hint>{t("home.senderRequired")}</Hint>}
          {isExpired && <BrelRemitBanner>{t("home.senderExpired")}</BrelRemitBanner>}
        </>
      ) : (
        <HomeActionRow actions={[history]} />
      )}
      {sender.isError && (
        <ErrorWithRetry
          text={remitFailureText(t, sender.error)}
          isBusy={sender.isFetching}
          onRetry={() => void sender.refetch()}
        />
      )}
    </>
  );
}

type CardProps = { token: ReturnType<typeof useRemitPaymentToken>; symbol: string; rate?: string };

function BalanceCard({ token, symbol, rate = "-" }: CardProps) {
  const { t } = useTranslation("remit");
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const balance = token.item ? formatBalanceDisplay(token.balance) : "-";
  return (
    <>
      <CoinCard label={t("entry.title")} logo="bank" colors={KELV_GRADIENT}>
        <CoinCardAmount isAmount unit={symbol}>
          {maskValue(balance, isHidden)}
        </CoinCardAmount>
        <Text style={coinCardStyle.text}>
          {`${t("home.rate")}: ${t("home.rateValue", { symbol, rate })}`}
        </Text>
      </CoinCard>
      <NvtSpendWaitNotice nvt={token.item} formatAmount={formatBalanceDisplay} maskBalance />
    </>
  );
}
