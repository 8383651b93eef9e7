import type { KeyedText } from "@/i18n/keys";
import { useWalletFee } from "../form/useWalletFee";
import type { InAppPaymentMethod } from "./paymentMethods";

/**
 * Why the wallet can't pay the network fee. The order mustn't be created then: its amount is final, and the service
 * accepts no other order until it expires. A request that fails doesn't keep the user from ordering.
 */
export function useFeeProblem(
  /** Undefined if the order is paid from an external wallet. */
  method: InAppPaymentMethod | undefined,
  areBalancesFresh: boolean,
): { problem?: KeyedText; isUndecided: boolean } {
  const due = method?.due || undefined;
  const walletFee = useWalletFee(method, due, areBalancesFresh);
  const problem = (): KeyedText | undefined => {
    if (!method?.sufficient || due === undefined) return undefined;
    const { isCoinShort, fee, lacksCoin, needsOnchainApprove, nativeSymbol: native } = walletFee;
    if (isCoinShort && due + fee > method.held.balance)
      return { key: "common:amountPlusGasExceedsBalance" };
    if (isCoinShort && needsOnchainApprove)
      return {
        key: "otherAssets:send.needsOnchainApprove",
        values: { native, token: method.symbol },
      };
    return lacksCoin
      ? { key: "otherAssets:swap.errors.insufficientNativeForGas", values: { symbol: native } }
      : undefined;
  };
  return { problem: problem(), isUndecided: method !== undefined && walletFee.isUndecided };
}
