// Creates an order that's routed through Thorchain. Each order has its own key. A retry uses the same one, unless the
// relay has rejected it, so that no second order is created. The key is saved before the first attempt. If it can't be
// saved, the order is created anyway.
import { isOwnerActive, type SwapOwner } from "@/swap/form/createOrder";
import { notifyIfMaybeCreated, notifyOrderCreated } from "@/swap/form/orderToasts";
import { CREATE_ALREADY_EXISTS_CODE } from "@/swap/form/submitErrors";
import { useSwapNvtPaymentStore } from "@/swap/payment/useSwapNvtPaymentStore";
import { thorchainBannerId, thorchainBannerMetadata } from "@/swap/relay/bannerIds";
import { matchesThorchainToviAsset } from "@/swap/thorchain/relay/thorchainAmounts";
import type { ThorchainCreateRequest, ThorchainKind } from "@/swap/thorchain/relay/thorchainClient";
import { matchesThorchainPayCoin, swapClientPlatform } from "@/swap/thorchain/relay/thorchainCoins";
import { thorchainErrorCode } from "@/swap/thorchain/relay/thorchainErrors";
import {
  isThorchainTerminalStatus,
  thorchainAmountIn,
  thorchainDepositAddress,
  thorchainHasPaymentTx,
  type ThorchainOrder,
} from "@/swap/thorchain/relay/thorchainOrder";
import { refreshThorchainOrders } from "@/swap/thorchain/relay/thorchainQueries";
import { cachedThorchainOrder } from "@/swap/thorchain/relay/useThorchainOrderCacheStore";
import { thorchainDraftKey, useThorchainDraftStore } from "@/swap/thorchain/useThorchainDraftStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";

const LOAD_TIMEOUT_MS = 5000;
const ASSET_MISMATCH_CODE = "asset_mismatch";
const CLIENT_KEY_CONFLICT_CODE = "client_key_conflict";

export type ThorchainOrderParams = {
  kind: ThorchainKind;
  quoteId: string;
  coin: { chain: string; token: string };
  /** The user's own address on the coin's chain. */
  coinAddress: string;
  nvt: { identifier: string; symbol: string; decimals: number };
  /** For sells: whether the network fee is paid in the token, and how much that costs, in the token's base units. */
  gas: { gasless: boolean; fee: string | undefined };
};

type FormCallbacks = {
  /** Sends the request to the relay, and caches the order. */
  createOrder: (body: ThorchainCreateRequest) => Promise<ThorchainOrder>;
  /** Whether the form is still open and focused. */
  isInFront: () => boolean;
  openOrder: (orderId: string) => void;
};

/** `problem`: a code for the reason why no order was opened. Undefined if one was opened or the user has left. */
type Outcome = { isOpened: boolean; problem?: string };
const NOT_OPENED: Outcome = { isOpened: false };

/** Saves what the order's payment screen and its banner need. */
function saveOrderRecords(
  order: ThorchainOrder,
  owner: SwapOwner,
  { kind, coin, nvt, gas }: ThorchainOrderParams,
) {
  const { accountName, accountAddress, networkMode } = owner;
  const isSell = kind === "tovi_sell";
  const gasless = isSell && gas.gasless;
  if (isSell) {
    const choice = {
      identifier: nvt.identifier,
      amount: thorchainAmountIn(order),
      depositAddress: thorchainDepositAddress(order),
      gasless,
      fee: gasless ? (gas.fee ?? "0") : "0",
      decimals: nvt.decimals,
    };
    const scope = { networkMode, accountAddress, swapId: order.id };
    const { save } = useSwapNvtPaymentStore.getState();
    // If this fails, the order's own screen saves the terms again before it pays.
    save(scope, choice).catch((error: unknown) => {
      console.warn("[trade:thorchain] the terms of a payment were not saved:", error);
    });
  }
  const bannerId = thorchainBannerId(order.id);
  const { addActiveSwapId, setSwapMetadata } = useOtherAssetsStore.getState();
  addActiveSwapId(accountName, networkMode, bannerId);
  setSwapMetadata(
    bannerId,
    thorchainBannerMetadata({
      kind,
      coinSymbol: coin.token.toUpperCase(),
      coinChain: coin.chain,
      nvtIdentifier: nvt.identifier,
      nvtSymbol: nvt.symbol,
      accountName,
      networkMode,
      useNvtGas: gasless,
    }),
  );
}

/** Rejects if the request fails, but only while the user is still there to read the error. */
export async function placeThorchainOrder(
  owner: SwapOwner,
  orderParams: ThorchainOrderParams,
  { createOrder, isInFront, openOrder }: FormCallbacks,
): Promise<Outcome> {
  const { accountAddress, networkMode } = owner;
  const { kind, coin, nvt } = orderParams;
  const mayOpen = () => isOwnerActive(owner) && isInFront();
  const { persist } = useThorchainDraftStore;
  const drafts = useThorchainDraftStore.getState();

  // Wait for the saved drafts. If they loaded later, they'd replace the new key.
  const hasLoaded = await persist.whenLoaded(LOAD_TIMEOUT_MS);
  const key = thorchainDraftKey(networkMode, accountAddress, kind, coin.chain);
  const { clientKey } = drafts.ensureDraft(key, kind, coin.chain);
  drafts.rememberGasless(key, orderParams.gas.gasless);
  if (hasLoaded) await persist.flush().catch(() => undefined);
  if (!mayOpen()) return NOT_OPENED;

  let order: ThorchainOrder;
  try {
    order = await createOrder({
      kind,
      quote_id: orderParams.quoteId,
      client_key: clientKey,
      coin_chain: coin.chain,
      coin_address: orderParams.coinAddress,
      [kind === "tovi_sell" ? "payer_norvane_address" : "user_norvane_address"]: accountAddress,
      platform: swapClientPlatform,
    });
  } catch (error) {
    if (thorchainErrorCode(error) === CLIENT_KEY_CONFLICT_CODE) drafts.clearDraft(key);
    if (mayOpen()) throw error;
    if (isOwnerActive(owner)) notifyIfMaybeCreated(error);
    return NOT_OPENED;
  } finally {
    // The relay may have created an order even if the request failed.
    void refreshThorchainOrders();
  }
  drafts.rememberOrder(key, order.id);

  // After a lost response, the same key returns the first attempt's order, which may have been paid in the meantime.
  const known = cachedThorchainOrder(networkMode, order.id) ?? order;
  if (isThorchainTerminalStatus(known.status) || thorchainHasPaymentTx(known)) {
    return { isOpened: false, problem: CREATE_ALREADY_EXISTS_CODE };
  }
  const isOurs =
    matchesThorchainPayCoin(order, coin) &&
    (kind === "tovi_buy" || matchesThorchainToviAsset(order.terms?.source_asset, nvt.identifier));
  if (!isOurs) return { isOpened: false, problem: ASSET_MISMATCH_CODE };

  saveOrderRecords(order, owner, orderParams);
  if (mayOpen()) {
    openOrder(order.id);
    return { isOpened: true };
  }
  if (isOwnerActive(owner)) notifyOrderCreated();
  return NOT_OPENED;
}
