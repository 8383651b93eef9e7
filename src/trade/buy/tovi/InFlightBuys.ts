import { useQueries } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { useNVTList } from "@/chain/tokens/tokenQueries";
import { normalizeTxId, useInFlightRowStore } from "@/chain/wallet/history/inFlightRows";
import { buyOrderQuery, useBuyOwner } from "../orderQueries";
import type { PayOrderDetails } from "../payOrder";
import { buildInFlightBuyTransfers, dolvOf, hasFailed, type InFlightBuy } from "./inFlightRows";

const BUY_ORDER_POLL_MS = 10_000;

/** Polls until the coins are sent or the order fails. */
export const buyOrderPollInterval = (order: PayOrderDetails | undefined): number | false =>
  !normalizeTxId(order?.txHash) && !hasFailed(order) && BUY_ORDER_POLL_MS;

const dataOf = (results: readonly { data?: PayOrderDetails }[]) => results.map(({ data }) => data);

/** Adds recent purchases to the main chain's histories. Renders nothing. */
export function InFlightBuys({ buys }: { buys: readonly InFlightBuy[] }) {
  const owner = useBuyOwner();
  const tokens = useNVTList().data?.NVTs;
  const orders = useQueries({
    queries: buys.map(({ id }) => ({
      ...buyOrderQuery(id, owner),
      refetchInterval: ({ state }: { state: { data?: PayOrderDetails } }) =>
        buyOrderPollInterval(state.data),
    })),
    combine: dataOf,
  });
  const inFlight = useMemo(
    () => buildInFlightBuyTransfers(buys, orders, dolvOf(tokens)),
    [buys, orders, tokens],
  );
  useEffect(() => useInFlightRowStore.setState({ inFlight }), [inFlight]);
  useEffect(() => () => useInFlightRowStore.setState({ inFlight: [] }), []);
  return null;
}
