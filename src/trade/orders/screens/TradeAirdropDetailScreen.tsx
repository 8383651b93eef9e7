/*
 * Shows one airdrop reward, picked by the ID in the route, on the shared detail page. The screen
 * queries the record for the current account's address and passes the query to `DetailPage`,
 * together with content that exists only once a record has arrived. That record goes to `Header`
 * for the icon, amount and status, and to `rowsOf`, which turns it into rows and leaves out the
 * optional ones that have nothing to show. The row for the swap leads on to that swap's own order
 * page.
 */
import { useIsFocused, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatDate } from "@/base/dates/formatDate";
import { useColorMode } from "@/base/settings/useColorMode";
import type { Translate } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { AirdropRecord } from "../../airdrop/airdropClient";
import { useAirdropConfig, useAirdropDetail } from "../../airdrop/airdropQueries";
import { airdropAmount, airdropChain } from "../AirdropRow";
import { DetailPage, type OrderDetailRow } from "../DetailPage";
import { labelText } from "../orderRow";
import { airdropStatusLabel, airdropStatusTone } from "../orderStatus";
import { OrderStatusChip } from "../OrderStatusChip";
import type { TradeOrderRoutes } from "./routes";

/** The reward for one swap. */
export function TradeAirdropDetailScreen() {
  const { t, language } = useTranslation();
  const navigation = useNavigation();
  const { airdropId } = useRoute<RouteProp<TradeOrderRoutes, "tradeAirdropDetail">>().params;
  const isFocused = useIsFocused();
  const networkMode = useCurrentAccountNetworkMode();
  const address = useCurrentAccount()?.shortAddress ?? "";
  // This hook and the next one run before the early return below, because React needs the same
  // hooks in the same order on every render. An empty address is therefore passed in as well.
  const query = useAirdropDetail(networkMode, airdropId, address, { enabled: isFocused });
  // `||` instead of `??`, so that an empty symbol falls back to "TOVI" too, not just a missing
  // one.
  const toviSymbol = useAirdropConfig(networkMode).data?.tovi?.symbol || "TOVI";
  const { data: airdrop } = query;
  if (address === "") {
    return (
      <Text variant="body" style={styles.nothing}>
        {t("trade:airdrop.empty")}
      </Text>
    );
  }
  const openSwap = (swapId: string) =>
    navigation.navigate("tradeOrderDetail", { kind: "swap", swapId });
  // The explorer link is held back until the reward has succeeded, even if the record already
  // carries a URL.
  const hasArrived = airdrop?.status === "success";
  return (
    <DetailPage
      query={query}
      content={
        airdrop && {
          header: <Header airdrop={airdrop} />,
          rows: rowsOf(airdrop, { t, language, toviSymbol, openSwap }),
          explorerUrl: hasArrived ? airdrop.explorer_url : undefined,
        }
      }
    />
  );
}

function Header({ airdrop }: { airdrop: AirdropRecord }) {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const { status, reward } = airdrop;
  // Any status other than "pending" picks the failed note, even "success". That does no harm,
  // since the note is rendered only when the status isn't "success".
  const note = status === "pending" ? "pendingNote" : "failedNote";
  return (
    <View style={styles.head}>
      <TokenIcon symbol={reward.asset} size={56} />
      <Text role="heading" style={[styles.amount, { color: colorScheme.lightestGray }]}>
        {airdropAmount(airdrop)}
      </Text>
      <OrderStatusChip
        label={labelText(t, airdropStatusLabel(status))}
        tone={airdropStatusTone(status, colorMode === "dark")}
      />
      {status !== "success" && (
        <Text variant="body" style={styles.note}>
          {t(`trade:airdrop.detail.${note}`)}
        </Text>
      )}
    </View>
  );
}

type RowContext = {
  t: Translate;
  language: string;
  toviSymbol: string;
  openSwap: (swapId: string) => void;
};

function rowsOf(
  airdrop: AirdropRecord,
  { t, language, toviSymbol, openSwap }: RowContext,
): OrderDetailRow[] {
  const { status, direction, reward, reward_tx_hash: hash, swap_id: swapId } = airdrop;
  // Any direction other than "buy_tovi" is described as a sale.
  const type = direction === "buy_tovi" ? "typeBuy" : "typeSell";
  // Returns a list so that the caller can spread it: one row for a readable time, none for a
  // missing or malformed one. A missing text becomes "", which `Date.parse` turns into NaN, so the
  // row disappears instead of showing an invalid date.
  const timeRows = (label: string, text: string | undefined): OrderDetailRow[] => {
    const date = Date.parse(text ?? "");
    if (Number.isNaN(date)) return [];
    const day = formatDate({ date, lng: language });
    const time = formatDate({ date, lng: language, formatTemplate: "p" });
    return [{ label, value: `${day} · ${time}` }];
  };
  // Guards both the completion time and the reward's transaction, so a pending or failed reward
  // shows neither, whatever the record contains.
  const hasArrived = status === "success";
  return [
    {
      label: t("trade:airdrop.detail.type"),
      value: t(`trade:airdrop.detail.${type}`, { symbol: toviSymbol }),
    },
    {
      label: t("trade:airdrop.detail.network"),
      value: [airdropChain(airdrop), reward.network].filter(Boolean).join(" · "),
    },
    ...timeRows(t("trade:airdrop.detail.triggered"), airdrop.triggered_at),
    ...(hasArrived ? timeRows(t("trade:airdrop.detail.received"), airdrop.completed_at) : []),
    ...(hasArrived && hash
      ? [
          {
            label: t("trade:airdrop.detail.rewardTx"),
            value: truncateWalletAddress(hash),
            copyValue: hash,
          },
        ]
      : []),
    ...(swapId
      ? [
          {
            label: t("trade:airdrop.detail.swapOrder"),
            value: truncateWalletAddress(swapId),
            // Passes the full ID, because the value shown in the row is shortened and couldn't be
            // used to find the order.
            onPress: () => openSwap(swapId),
          },
        ]
      : []),
  ];
}

const styles = StyleSheet.create({
  nothing: { padding: 48, textAlign: "center" },
  head: { alignItems: "center", gap: 10 },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 28, lineHeight: 36, textAlign: "center" },
  note: { textAlign: "center" },
});
