// Adds the payouts and refunds of Thorchain orders to the histories of the coins' chains. Otherwise, they'd show up
// late, and on some chains, payments from contracts wouldn't show up at all.
import { bn } from "@/base/amounts/decimal";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import type { OtherAssetsHistoryRow } from "@/otherassets/chains/historyRow";
import type { FurtherHistoryRows } from "@/otherassets/history/furtherRows";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { thorchainAttemptCoinNative } from "../relay/thorchainAmounts";
import { getThorchainCoinMeta } from "../relay/thorchainCoins";
import {
  lastThorchainLeg,
  thorchainAmountIn,
  thorchainCoinSymbol,
  type ThorchainOrder,
} from "../relay/thorchainOrder";
import { isSameCoinAddress, otherAssetsOwnedAddresses } from "../relay/thorchainOwner";
import {
  thorchainCachedOrders,
  useThorchainOrderCacheStore,
} from "../relay/useThorchainOrderCacheStore";

/**
 * Used only if neither the order nor the asset's own settings give the decimals.
 */
const DEFAULT_DECIMALS = 18;

/**
 * Covers the two ways a coin reaches the user: the payout of a sell and the refund of a buy. Only
 * the last leg is read, and an unknown coin or another kind of order gives no row.
 */
function rowOf(order: ThorchainOrder): OtherAssetsHistoryRow | undefined {
  const { id, kind, coin, coin_address: to = "", status_at: at, actual, terms } = order;
  const meta = getThorchainCoinMeta(order.coin_chain);
  const leg = lastThorchainLeg(order);
  if (!meta || !leg) return undefined;
  const option = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find((one) => one.id === meta.nativeAssetId);
  const decimals = coin?.decimals ?? option?.decimals ?? DEFAULT_DECIMALS;
  const isPayout = kind === "tovi_sell";
  if (!isPayout && kind !== "tovi_buy") return undefined;
  const txId = ((isPayout ? leg.out_tx_hash : leg.refund_tx_hash) ?? "").trim();
  // The leg's own amount wins and is scaled from units of 10^-8: "150000000" becomes 1500000 at 6
  // decimals. Without it, the actual amount is used, and the estimate or the amount paid in helps
  // to tell which unit that is in. If the actual amount is missing too, this reference is the
  // result.
  const amount = isPayout
    ? thorchainAttemptCoinNative(
        leg.out_amount_1e8,
        actual?.received,
        terms?.estimated_out,
        decimals,
      )
    : thorchainAttemptCoinNative(
        leg.refund_amount_1e8,
        actual?.refunded,
        thorchainAmountIn(order),
        decimals,
      );
  // Rounding can turn a tiny amount into zero: one unit of 10^-8 is 0.01 base units at 6 decimals.
  // Such a row is dropped. This check is also what allows `amount!` below.
  if (txId === "" || !bn(amount).gt(0)) return undefined;
  // Solana signatures are case-sensitive. Other hashes are lowercased so that the same one in
  // another case gives the same id.
  const hash = meta.walletNetwork === "solana" ? txId : txId.toLowerCase();
  return {
    uniqueId: `thorchain:${id}:${hash}:receive`,
    txId,
    blockNum: "",
    blockTimestamp: at?.completed || at?.coin_refunded || order.created_at || "",
    transferType: "receive",
    from: "",
    to,
    value: amount!,
    asset: meta.nativeAssetId,
    network: meta.walletNetwork,
    decimal: decimals,
    symbol: thorchainCoinSymbol(order),
    status: "success",
  };
}

export const thorchainNativeReceiveRows = (
  orders: readonly ThorchainOrder[],
  ownAddresses: readonly string[],
): OtherAssetsHistoryRow[] =>
  orders
    .filter(({ coin_chain: chain, coin_address: to = "" }) =>
      ownAddresses.some((own) => isSameCoinAddress(chain, to, own)),
    )
    .flatMap((order) => rowOf(order) ?? []);

type CachedRows = { from: readonly unknown[]; rows: readonly OtherAssetsHistoryRow[] };
/**
 * A single entry shared by all callers. Asking for another account or network mode replaces it.
 */
let cached: CachedRows | undefined;

export const thorchainHistoryRows: FurtherHistoryRows = {
  rows(accountName, networkMode) {
    const { orders } = useThorchainOrderCacheStore.getState();
    const networks = otherAssetsAccountOf(accountName)?.networks;
    const from = [orders, networks, networkMode];
    // The parts are compared by identity, so this relies on the stores replacing their objects. An
    // order changed in place would leave the old rows. While nothing changes, callers get the same
    // array back.
    if (!cached || cached.from.some((part, index) => part !== from[index])) {
      const own = otherAssetsOwnedAddresses(networks);
      const rows = thorchainNativeReceiveRows(thorchainCachedOrders(orders, networkMode), own);
      cached = { from, rows };
    }
    return cached.rows;
  },
  subscribe(listener) {
    // The rows depend on the orders and on the account's addresses, so a change in either store
    // must notify the listener. The returned function ends both subscriptions.
    const ends = [
      useThorchainOrderCacheStore.subscribe(listener),
      useOtherAssetsStore.subscribe(listener),
    ];
    return () => ends.forEach((end) => end());
  },
};
