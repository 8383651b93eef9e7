/*
 * Names the token and turns an order's raw amounts and fees into display text. The names come from
 * the token's details, with the payment's decimals as a fallback, and feed the texts. The network
 * fee takes one of three forms: the token for a gasless sell, KELV for other sells, and the
 * caller's own text for a buy.
 */
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { GAS_FEE_DEFAULT } from "@/chain/payment/feeRules";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { formatThorchainRawWithSymbol, thorchainTransactionFee } from "../relay/thorchainAmounts";
import { isThorchainSell, type ThorchainOrder } from "../relay/thorchainOrder";
import { thorchainOrderAmounts } from "../relay/thorchainOrderAmounts";
import type { useThorchainNvtPayment } from "../tokenLeg/useThorchainNvtPayment";
import { useDolvIdentifier } from "../tokenLeg/useDolvIdentifier";

type Payment = ReturnType<typeof useThorchainNvtPayment>;
export type TokenNames = ReturnType<typeof useTokenNames>;

export function useTokenNames(payment: Payment, isActive: boolean) {
  const identifier = useDolvIdentifier();
  const { data } = useNVTDetail(identifier, isActive);
  return {
    identifier,
    symbol: data?.symbol || "TOVI",
    decimals: decimalsFromUnitScale(data?.unitScale) ?? payment.decimals,
  };
}

/**
 * BigInt keeps every digit of long amounts. "100" and "5" give "105", but a single part that isn't
 * plain digits, such as an empty string, makes the whole sum undefined.
 */
const sumOf = (...amounts: string[]): string | undefined =>
  amounts.every((amount) => /^\d+$/.test(amount))
    ? String(amounts.reduce((sum, amount) => sum + BigInt(amount), 0n))
    : undefined;

/** The order's amounts and fees as text. */
export function useThorchainTexts(
  order: ThorchainOrder | undefined,
  { gasless, fee }: Payment,
  { symbol, decimals, identifier }: TokenNames,
  coinFeeText: string | undefined,
) {
  // Read before the early return, since hooks must run in the same order on every render.
  const kelvFee = useServerConfigStore((state) => state.serverConfig?.defaultGasFee);
  if (!order) return undefined;
  const isSell = isThorchainSell(order);
  const isGasless = isSell && gasless;
  const inToken = (amount: string | undefined) =>
    decimals === undefined ? "" : formatThorchainRawWithSymbol(amount, decimals, symbol);
  // A missing or "0" fee leaves both the token fee and the total undefined, instead of showing a
  // zero fee.
  const hasTokenFee = isGasless && !!fee && fee !== "0";
  const tokenFee = hasTokenFee ? inToken(fee) : "";
  const total = hasTokenFee ? inToken(sumOf(order.terms?.amount_in ?? "", fee)) : "";
  const transactionFee =
    decimals === undefined
      ? undefined
      : thorchainTransactionFee(order.kind, order.terms?.fee_lines, decimals, identifier, symbol);
  return {
    ...thorchainOrderAmounts(order, symbol, decimals),
    isGasless,
    fee: transactionFee && `${transactionFee.amount} ${transactionFee.symbol}`,
    networkGas: isGasless
      ? tokenFee || undefined
      : isSell
        ? `${kelvFee ?? GAS_FEE_DEFAULT} KELV`
        : coinFeeText,
    total: total || undefined,
  };
}
