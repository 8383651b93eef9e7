/*
 * Shows a token's page as one list, with the balance card and the actions as the header above the
 * history. The detail query feeds the card and the dialogs, and the history query feeds the rows.
 * The route's parameters supply the identifier and a provisional symbol before either has
 * answered, and can open the send dialog to pay an order. The actions either navigate away or set
 * a single `open` value, so at most one dialog is visible.
 */
import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useQueryClient } from "@tanstack/react-query";
import { useLayoutEffect, useMemo, useState } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { resolveCardBaseUrl } from "@/base/config/cardBaseUrl";
import { isDOLVIdentifier } from "@/base/config/dolv";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { hasFailed } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { useShopReturn } from "@/payments/checkout/useShopReturn";
import { CoinActions, type CoinAction } from "@/ui/home/CoinActions";
import { CoinPageHeader } from "@/ui/home/CoinPageHeader";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";
import { isZeroNetHistoryTx } from "../../wallet/history/historyRow";
import { HistoryTitle } from "../../wallet/history/HistoryTitle";
import { useWithInFlight } from "../../wallet/history/inFlightRows";
import { MainChainHistoryList } from "../../wallet/history/MainChainHistoryList";
import { useSplitRows } from "../../wallet/history/payoutSplit";
import { refetchBalance } from "../../wallet/history/refetchBalance";
import { useLoadedHistory } from "../../wallet/history/useMainChainHistory";
import { useOpenTrade } from "../../wallet/useOpenTrade";
import type { NvtItem } from "../tokenClient";
import {
  useIsNVTEnabled,
  useIsNVTOff,
  useNVTDetail,
  useNVTTransactionHistory,
} from "../tokenQueries";
import { NVTBalanceCard } from "./NVTBalanceCard";
import { NVTBurnModal } from "./NVTBurnModal";
import { NVTMintModal } from "./NVTMintModal";
import { NVTSendModal } from "./NVTSendModal";
import type { NvtDetailParams, TokenRoutes } from "./routes";

/** One of the account's tokens, with its balance, actions, and history. */
export function NVTDetail() {
  const { params } = useRoute<RouteProp<TokenRoutes, "nvtDetail">>();
  const { identifier } = params;
  const navigation = useNavigation();
  const { bottom } = useSafeAreaInsets();
  const isOff = useIsNVTOff();
  const detail = useNVTDetail(identifier);
  // The card's loading state looks at `detail.data` instead, because null there is an answer: the
  // token doesn't exist for this account, and the card shows a dash rather than loading forever.
  const token = detail.data ?? undefined;
  const history = useLoadedHistory(useNVTTransactionHistory(identifier));
  const { pages, refreshFirstPage } = history;
  // Transfers in flight are added before the rows are split and filtered, so they go through the
  // same steps as the loaded ones.
  const rows = useWithInFlight(history.rows, identifier);
  const parts = useSplitRows(rows);
  // Filtering comes last because it has to see the parts, not the rows that they were split from.
  const shown = useMemo(() => parts.filter((row) => !isZeroNetHistoryTx(row)), [parts]);

  // An empty symbol falls through to the next choice too, which `??` wouldn't do.
  const symbol = token?.symbol || params.symbol || "";
  // Runs before the screen is painted, so the title doesn't visibly change. Without a symbol, the
  // existing title stays.
  useLayoutEffect(() => {
    if (symbol) navigation.setOptions({ title: symbol });
  }, [navigation, symbol]);

  const cache = useQueryClient();
  const refresh = async () => {
    // Started but not awaited yet, so the history and the balance load at the same time.
    const refreshing = refreshFirstPage();
    // Not awaited: the refresh neither waits for the swap data nor fails because of it.
    void cache.invalidateQueries({ queryKey: [QUERY_KEYS.SWAP] });
    await refetchBalance(detail.refetch);
    // `refreshFirstPage` reports failure through its result, so it's turned into a rejection for
    // the list's `onRefresh`.
    if (!(await refreshing)) throw new Error("refresh failed");
  };
  return (
    <MainChainHistoryList
      rows={shown}
      // If tokens are turned off, there's no history to wait for.
      pages={isOff ? { ...pages, hasAnswer: true } : pages}
      onRefresh={refresh}
      contentStyle={{ paddingBottom: bottom + SCREEN_PADDING }}
      header={
        <CoinPageHeader
          card={
            <NVTBalanceCard
              identifier={identifier}
              symbol={symbol}
              nvtItem={token}
              isLoading={detail.data === undefined && !hasFailed(detail) && !isOff}
            />
          }
        >
          <Actions {...params} symbol={symbol} token={token} />
          <HistoryTitle />
        </CoinPageHeader>
      }
    />
  );
}

type ActionsProps = NvtDetailParams & { symbol: string; token: NvtItem | undefined };

function Actions({ identifier, symbol, autoSend = false, token }: ActionsProps) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const networkMode = useCurrentAccountNetworkMode();
  // The selector ignores the state, but reading through the store means that the answer is worked
  // out again when the server config changes.
  const isDolv = useServerConfigStore(() => isDOLVIdentifier(identifier));
  const isMintOffered = useServerConfigStore((state) => state.serverConfig?.isMintNVTBtnVisible);
  const openTrade = useOpenTrade();
  const hasTokens = useIsNVTEnabled();
  const goHome = useGoHome();
  // The card needs both an address for this network and a config that doesn't hide it.
  const hasCard = useServerConfigStore(
    ({ serverConfig }) =>
      resolveCardBaseUrl(networkMode, serverConfig) !== "" &&
      !isFeatureHidden(serverConfig, "norvaneCard"),
  );
  // `autoSend` sets only the initial value, so closing the dialog doesn't reopen it. The dialog
  // appears once the token has loaded, since the dialogs aren't rendered without it.
  const [open, setOpen] = useState<"send" | "burn" | "mint" | undefined>(
    autoSend ? "send" : undefined,
  );
  const close = () => setOpen(undefined);
  const shop = useShopReturn();
  // Leaves the order unpaid and returns to the shop. It does nothing if the page wasn't opened to
  // pay, or if the payment has already succeeded. The state is read at the time of the call, so a
  // success recorded since the last render counts. The request is cleared before going back, so
  // it's no longer pending when the user arrives.
  const leaveOrder = () => {
    const { successResult, setPendingRequest } = useMiningPaymentStore.getState();
    if (!autoSend || successResult) return;
    setPendingRequest(null);
    shop.goBack();
  };

  // The identifier is passed on only once the token has loaded.
  const receive = () =>
    navigation.navigate("receive", {
      asset: "NVT",
      nvtSymbol: symbol,
      nvtIdentifier: token?.identifier,
    });
  // The order here is the order of the buttons. Send and receive are always offered, and the rest
  // depend on the token, the network and the config.
  const actions: CoinAction[] = [
    {
      label: t("nvt.send"),
      icon: "send",
      // Opens the send screen, not the dialog below, which opens only through `autoSend`.
      onPress: () => navigation.navigate("send", { assetId: identifier }),
    },
    { label: t("nvt.receive"), icon: "receive", onPress: receive },
  ];
  if (openTrade && hasTokens && isDolv) {
    const onPress = () => openTrade({ initialAssetId: identifier });
    actions.push({ label: t("trade:entry"), icon: "swap", onPress });
  }
  if (isDolv && hasCard) {
    actions.push({ label: t("card:entry"), icon: "card", onPress: () => goHome("card") });
  }
  // Burning isn't offered on the main network. Elsewhere it's shown but disabled until the token
  // has loaded, since its dialog needs the balance.
  if (networkMode !== DEFAULT_NETWORK_MODE.MAIN_NET) {
    const onPress = () => setOpen("burn");
    actions.push({ label: t("nvt.burn"), icon: "flame", onPress, disabled: !token });
  }
  // Without a server config this is undefined, and the button is left out.
  if (isMintOffered) {
    const onPress = () => setOpen("mint");
    // Also disabled if there's no token or the flag is missing.
    const disabled = !token?.hasAvailableRootToken;
    actions.push({ label: t("nvt.mint"), icon: "plus", onPress, disabled });
  }
  return (
    <>
      <CoinActions actions={actions} />
      {token && (
        <>
          <NVTSendModal
            visible={open === "send"}
            onClose={close}
            onLeaveOrder={leaveOrder}
            nvtItem={token}
          />
          <NVTBurnModal visible={open === "burn"} onClose={close} nvtItem={token} />
          <NVTMintModal visible={open === "mint"} onClose={close} nvtItem={token} />
        </>
      )}
    </>
  );
}
