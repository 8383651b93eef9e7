// What to tell users who can't pay for a transaction. The node's own error is only a formula.
import { i18n } from "@/i18n/i18n";
import { rpcErrorIn } from "./evmNodeErrors";

/** Whether the node rejected a transaction because the sender can't pay for it. */
export const isFundsError = (error: unknown): boolean =>
  /^insufficient funds for/i.test(rpcErrorIn(error)?.message ?? "");

/** `symbol` is the chain's own coin, which always pays the fee. `isFeeOnly`: nothing else is paid in that coin. */
export const fundsErrorText = (symbol: string, isFeeOnly: boolean): string =>
  isFeeOnly
    ? i18n.t("otherAssets:swap.errors.insufficientNativeForGas", { symbol })
    : i18n.t("common:evmErrors.insufficientFunds");
