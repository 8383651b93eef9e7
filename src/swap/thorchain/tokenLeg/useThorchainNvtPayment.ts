import { entryOf } from "@/base/collections/entriesByName";
import type { TextKey } from "@/i18n/keys";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useSwapMetadata } from "@/user/otherAssets/useOtherAssetsStore";
import type { TokenOrder } from "../../payment/tokenPayment";
import { SwapNvtPaymentError, type SwapNvtPaymentChoice } from "../../payment/tokenPaymentRules";
import { hasTokenFeeChanged } from "../../payment/useSwapNvtPayment";
import { useTokenOrderPayment } from "../../payment/useTokenOrderPayment";
import { thorchainBannerId } from "../../relay/bannerIds";
import { isSwapCountdownExpired } from "../../relay/expiry";
import type { SwapRequestSigner } from "../../relay/requestSigning";
import { matchesThorchainToviAsset } from "../relay/thorchainAmounts";
import { getThorchainOrder } from "../relay/thorchainClient";
import { getThorchainCoinMeta } from "../relay/thorchainCoins";
import {
  isThorchainAwaitingPayment,
  isThorchainSell,
  thorchainCreatedAtMs,
  thorchainDepositAddress,
  type ThorchainOrder,
} from "../relay/thorchainOrder";
import { isSameCoinAddress } from "../relay/thorchainOwner";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { thorchainDraftKey, useThorchainDraftStore } from "../useThorchainDraftStore";
import { notifyTokenLeg } from "./syncTokenLeg";
import { useDolvIdentifier } from "./useDolvIdentifier";

/** Whether the user chose to pay the network fee in the token, on the form that created the order. */
function usePreferredFee(order: ThorchainOrder | undefined): boolean | undefined {
  const networkMode = useCurrentAccountNetworkMode();
  const address = useCurrentAccount()?.shortAddress ?? "";
  const drafted = useThorchainDraftStore(({ drafts }) => {
    if (!order) return undefined;
    const { id, kind, coin_chain: chain } = order;
    const own = entryOf(drafts, thorchainDraftKey(networkMode, address, kind, chain));
    const isForOrder = (draft: typeof own) => draft?.orderId === id;
    return (isForOrder(own) ? own : Object.values(drafts).find(isForOrder))?.useNvtGas;
  });
  const listed = useSwapMetadata(order && thorchainBannerId(order.id))?.useNvtGas;
  return drafted ?? listed;
}

const matches = (
  { identifier: paid, amount, depositAddress }: SwapNvtPaymentChoice,
  order: ThorchainOrder,
  identifier: string,
): boolean =>
  isThorchainSell(order) &&
  matchesThorchainToviAsset(order.terms?.source_asset, identifier) &&
  paid === identifier &&
  amount === order.terms?.amount_in &&
  depositAddress === thorchainDepositAddress(order);

const isAwaited = (
  { status, remaining_seconds: left, expires_at: end }: ThorchainOrder,
  networkMode: string,
): boolean =>
  isThorchainAwaitingPayment(status) &&
  !isSwapCountdownExpired(left, end, swapRelayNow(networkMode));

type Terms = { networkMode: string; identifier: string; signer: SwapRequestSigner | undefined };

function toTokenOrder(
  order: ThorchainOrder,
  { networkMode, identifier, signer }: Terms,
): TokenOrder {
  const read = async () => {
    if (!signer) throw new SwapNvtPaymentError("unavailable");
    return getThorchainOrder(networkMode, signer, order.id);
  };
  return {
    swapId: order.id,
    listedAs: thorchainBannerId(order.id),
    amount: order.terms?.amount_in ?? "",
    depositAddress: thorchainDepositAddress(order),
    createdAt: thorchainCreatedAtMs(order),
    isPayable: isThorchainAwaitingPayment(order.status) && !order.legs?.nvt?.source_tx_hash,
    matches: (choice) => matches(choice, order, identifier),
    assertPayable: async (choice) => {
      const fresh = await read();
      const isPayable =
        matches(choice, fresh, identifier) &&
        isAwaited(fresh, networkMode) &&
        !fresh.legs?.nvt?.source_tx_hash &&
        fresh.coin_address === order.coin_address;
      if (!isPayable || hasTokenFeeChanged(networkMode, choice)) {
        throw new SwapNvtPaymentError("changed");
      }
    },
    readDeposit: async () => {
      const fresh = await read();
      return {
        txHash: fresh.legs?.nvt?.source_tx_hash || undefined,
        isAwaited: isAwaited(fresh, networkMode),
      };
    },
  };
}

type TokenLegResult = { txHash: string } | { errorKey: TextKey | undefined };

/** Pays a sell. */
export function useThorchainNvtPayment(order: ThorchainOrder | undefined) {
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const identifier = useDolvIdentifier();
  const { signer, walletOn } = useThorchainSigner();
  const prefersTokenFee = usePreferredFee(order);
  const sell = order && isThorchainSell(order) ? order : undefined;
  const payment = useTokenOrderPayment(
    sell && { ...toTokenOrder(sell, { networkMode, identifier, signer }), prefersTokenFee },
    identifier,
  );

  const wallet = walletOn(getThorchainCoinMeta(sell?.coin_chain)?.walletNetwork)?.address ?? "";
  /** If false, the order delivers to someone else and must not be paid. */
  const isOwn = !sell || isSameCoinAddress(sell.coin_chain, sell.coin_address ?? "", wallet);

  return {
    ...payment,
    isOwn,
    execute: async (): Promise<TokenLegResult | undefined> => {
      if (!sell) return undefined;
      if (!isOwn) return { errorKey: "trade:form.errors.assetMismatch" };
      let errorKey: TextKey | undefined;
      const txHash = await payment.execute((key) => (errorKey = key));
      if (!txHash) return { errorKey };
      // Not awaited, since `useSyncTokenLeg` tells the relay again if this fails.
      void notifyTokenLeg(accountName, networkMode, sell, txHash);
      return { txHash };
    },
  };
}
