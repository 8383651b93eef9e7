// Creates an order at the swap relay, and saves what the wallet needs to show it.
import type { NetworkMode } from "@/base/config/networkModes";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { entryOf } from "@/base/collections/entriesByName";
import { swapNvtSellDraftKey } from "../payment/tokenPaymentRules";
import { useSwapNvtPaymentStore, type SwapNvtSellDraft } from "../payment/useSwapNvtPaymentStore";
import { refreshSwapHistories } from "../relay/orderQueries";
import type { SwapChain } from "../relay/swapChains";
import { signerOnChain } from "../relay/walletSigner";
import {
  createSwapOrder,
  type SwapCreateResponse,
  type SwapCreateRequest,
} from "../relay/swapRelayClient";

/** The account that the order belongs to. */
export type SwapOwner = {
  accountName: string;
  /** On the main chain. */
  accountAddress: string;
  networkMode: NetworkMode;
};

/** Whether the user is still using the same account and network. */
export function isOwnerActive({ accountName, networkMode }: SwapOwner): boolean {
  const { activeUser, currentAccountNetworkMode } = useUserStore.getState();
  return activeUser === accountName && currentAccountNetworkMode === networkMode;
}

export type SwapNvt = { identifier: string; symbol?: string };

/** What the user wants to swap. `amount` is in base units of what they pay. */
export type SwapOrderParams = {
  direction: "buy_nvt" | "sell_nvt";
  amount: string;
  chain: SwapChain;
  token: string;
  nvt: SwapNvt;
  /** The user's address on `chain`. */
  walletAddress: string;
  /** For sells: the network fee is paid in the token. */
  gasless?: boolean;
  /** For buys: how the network fee is paid, if not in the chain's native coin. */
  gasPaymentMethod?: SwapCreateRequest["gas_payment_method"];
};

/** The properties are in the order that the relay expects. */
function swapCreateRequest(
  { accountAddress }: SwapOwner,
  {
    direction,
    amount,
    chain,
    token,
    nvt,
    walletAddress,
    gasless,
    gasPaymentMethod,
  }: SwapOrderParams,
): SwapCreateRequest {
  const [wallet, account] = [walletAddress.trim(), accountAddress.trim()];
  const isSell = direction === "sell_nvt";
  return {
    direction,
    amount,
    recipient: isSell ? wallet : account,
    from_address: wallet,
    user_norvane_address: account,
    nvt_identifier: nvt.identifier,
    chain,
    token,
    platform: "android",
    ...(isSell && { gasless: gasless ?? false }),
    ...(gasPaymentMethod && { gas_payment_method: gasPaymentMethod }),
    ...(gasPaymentMethod === "usdt" && chain === "tron" && { gasless_protocol_version: 2 }),
  };
}

export async function makeSwapOrder(
  owner: SwapOwner,
  orderParams: SwapOrderParams,
): Promise<SwapCreateResponse> {
  const { accountName, networkMode } = owner;
  const signer = await signerOnChain(accountName, orderParams.chain);
  // Even if this fails, the relay may have created an order, so the histories are always refreshed.
  const answer = await createSwapOrder(
    networkMode,
    swapCreateRequest(owner, orderParams),
    signer,
  ).finally(() => void refreshSwapHistories());
  const { swap_id: swapId } = answer.order;
  const { identifier: nvtIdentifier, symbol: nvtSymbol = "" } = orderParams.nvt;
  const { setSwapMetadata, addActiveSwapId } = useOtherAssetsStore.getState();
  setSwapMetadata(swapId, {
    nvtIdentifier,
    nvtSymbol,
    accountName,
    networkMode,
    counterSymbol: orderParams.token.toUpperCase(),
    counterChain: orderParams.chain,
    direction: orderParams.direction,
  });
  addActiveSwapId(accountName, networkMode, swapId);
  // Saved right away, so that the home screens show the order even if the app is closed now. If saving fails, the relay
  // still has the order, so this isn't an error.
  await useOtherAssetsStore.persist.flush().catch((error: unknown) => {
    console.warn("[swap] A new order couldn't be saved:", error);
  });
  return answer;
}

/** A sell order whose screen hasn't been opened yet. */
export const findSellDraft = ({
  networkMode,
  accountAddress,
}: SwapOwner): SwapNvtSellDraft | undefined =>
  entryOf(
    useSwapNvtPaymentStore.getState().sellDrafts,
    swapNvtSellDraftKey(networkMode, accountAddress),
  );

export function sellDraftOf(
  { networkMode, accountAddress }: SwapOwner,
  { nvt, gasless = false }: SwapOrderParams,
  { order, gasless: detail }: SwapCreateResponse,
  { fee = "0", decimals }: { fee?: string; decimals: number },
): SwapNvtSellDraft {
  return {
    swapId: order.swap_id,
    nvtIdentifier: nvt.identifier,
    nvtSymbol: nvt.symbol,
    gasless: detail,
    scope: { networkMode, accountAddress, swapId: order.swap_id },
    choice: {
      identifier: nvt.identifier,
      amount: order.amount_in ?? "",
      depositAddress: order.deposit_address ?? "",
      gasless,
      fee: gasless ? fee : "0",
      decimals,
    },
  };
}
