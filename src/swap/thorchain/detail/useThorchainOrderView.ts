import { useIsFocused } from "@react-navigation/native";
import { type RefObject, useEffect, useState } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { GAS_FEE_DEFAULT } from "@/chain/payment/feeRules";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useCountdown } from "../../progress/useCountdown";
import { listOpenedThorchainOrder } from "../banners/listThorchainOrder";
import type { SaidText } from "../deposit/depositFailure";
import {
  isThorchainCoinDepositInFlight,
  thorchainSettledDepositHash,
} from "../deposit/depositRecords";
import { UNKNOWN_OUTCOME } from "../deposit/reportDeposit";
import { useThorchainBuyNetworkGas } from "../deposit/useThorchainBuyNetworkGas";
import { useThorchainCoinDeposit } from "../deposit/useThorchainCoinDeposit";
import { formatThorchainRawWithSymbol, thorchainTransactionFee } from "../relay/thorchainAmounts";
import {
  canCancelThorchainOrder,
  isThorchainAwaitingCoinDeposit,
  isThorchainAwaitingPayment,
  isThorchainSell,
  isThorchainTerminalStatus,
  isThorchainUnpaidExpired,
  lastThorchainLeg,
  type ThorchainOrder,
} from "../relay/thorchainOrder";
import { thorchainOrderAmounts } from "../relay/thorchainOrderAmounts";
import { useThorchainOrder } from "../relay/thorchainQueries";
import { isThorchainProgressComplete, isThorchainProgressFailed } from "../relay/thorchainSteps";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { useTendedTokenLeg } from "../tokenLeg/tendTokenLeg";
import { useThorchainNvtPayment } from "../tokenLeg/useThorchainNvtPayment";
import { useThorchainToken } from "../tokenLeg/useThorchainToken";

export type ThorchainView = "summary" | "progress";

type Closing = { closing: boolean; closingRef: RefObject<boolean> };

/** The order with all that this device and the relay know of it. */
function useFollowedOrder(orderId: string, { closing, closingRef }: Closing) {
  const networkMode = useCurrentAccountNetworkMode();
  const { signer } = useThorchainSigner();
  const isActive = useIsFocused() && !closing;
  const { order, query } = useThorchainOrder(networkMode, orderId, signer, {
    enabled: isActive,
    closingRef,
  });
  const hasAnswer = query.isFetchedAfterMount && query.isSuccess;
  const answeredAt = hasAnswer ? query.dataUpdatedAt : undefined;
  const secondsLeft = useCountdown(order && { ...order, swap_id: order.id }, answeredAt, isActive);
  // A read that waits for the connection may wait for ever.
  const hasFailed = !signer || query.isError || query.fetchStatus === "paused";
  return {
    order,
    query,
    signer,
    isActive,
    secondsLeft,
    hasFailed,
    isLoading: isActive && !hasFailed && !query.isFetchedAfterMount,
  };
}

/** What the order's payment is, and how it stands. */
function usePaymentOf(order: ThorchainOrder | undefined, isOver: boolean, isActive: boolean) {
  const payment = useThorchainNvtPayment(order);
  const deposit = useThorchainCoinDeposit(order);
  useTendedTokenLeg(isActive ? order : undefined);
  const isSell = order !== undefined && isThorchainSell(order);
  const token = payment.record;
  const hash = isSell
    ? order.legs?.nvt?.source_tx_hash || (token?.submitted && token.txHash) || undefined
    : (order && lastThorchainLeg(order)?.deposit_tx_hash) ||
      thorchainSettledDepositHash(deposit.record);
  /** It is signed, and may arrive or not. */
  const isOpen = isSell
    ? !!token?.txHash && !token.submitted
    : order !== undefined && isThorchainCoinDepositInFlight(deposit.record, order.status);
  const isAwaited =
    order !== undefined &&
    (isSell
      ? isThorchainAwaitingPayment(order.status)
      : isThorchainAwaitingCoinDeposit(order.status));
  const mayGoOn =
    order !== undefined &&
    isOpen &&
    (isSell
      ? isAwaited && !isOver
      : deposit.canDeposit && !isThorchainTerminalStatus(order.status));
  return { payment, deposit, isSell, hash, isOpen, isAwaited, mayGoOn };
}

export function useThorchainOrderView(orderId: string, opened: ThorchainView, moving: Closing) {
  const { closing } = moving;
  const followed = useFollowedOrder(orderId, moving);
  const { order, isActive, secondsLeft } = followed;
  const [isSubmitted, setIsSubmitted] = useState(false);
  const [isCancelling, setIsCancelling] = useState(false);
  const isOver = secondsLeft === 0;
  const paid = usePaymentOf(order, isOver, isActive);
  const { payment, deposit, isSell, hash, isOpen, isAwaited, mayGoOn } = paid;

  const isPaid = hash !== undefined || isSubmitted;
  const isPayable = isAwaited && !isPaid;
  const gas = useThorchainBuyNetworkGas(order, isActive && isPayable && !isOver && !isOpen);

  const hasExpired = order !== undefined && isThorchainUnpaidExpired(order);
  const hasFailed = order !== undefined && isThorchainProgressFailed(order.status);
  const isComplete = order !== undefined && isThorchainProgressComplete(order);
  const isProgress = isPaid || opened === "progress" || hasFailed;
  const isFinished = isProgress && (isComplete || hasFailed);
  const isPending = payment.isPending || deposit.isPending || isCancelling;
  const canGoOn = !isSubmitted && (isOpen ? mayGoOn : isPayable && !hasExpired && !isOver);
  const canCancel =
    order !== undefined &&
    canCancelThorchainOrder(order, isPaid) &&
    !isSubmitted &&
    !hasExpired &&
    !isOpen;

  const isPaymentReady = !isSell || payment.ready;
  const isHeld =
    isPending ||
    (!isOpen && (isOver || !isPaymentReady || (!isSell && (gas.loading || !!gas.failure))));

  const problem = (): SaidText | undefined => {
    if (isPending) return undefined;
    const depositFailure = isFinished ? undefined : deposit.failure;
    if (isSubmitted) return depositFailure;
    if (isOpen) return depositFailure ?? { key: UNKNOWN_OUTCOME };
    if (!canGoOn) return depositFailure;
    if (payment.errorKey) return { key: payment.errorKey };
    if (isSell && (payment.hasTokenFailed || payment.hasKelvFailed)) {
      return { key: "common:networkUnstable" };
    }
    return depositFailure ?? gas.failure;
  };

  const networkMode = useCurrentAccountNetworkMode();
  const accountName = useCurrentAccount()?.name ?? "";
  const token = useTokenNames(payment, isActive);
  const { identifier, symbol } = token;
  useEffect(() => {
    if (closing || !order) return;
    const about = { accountName, networkMode, token: { identifier, symbol } };
    listOpenedThorchainOrder(order, about);
  }, [closing, order, accountName, networkMode, identifier, symbol]);

  return {
    ...followed,
    ...paid,
    networkMode,
    accountName,
    token,
    gas,
    isOver,
    isPaid,
    isPayable,
    isProgress,
    isFinished,
    isComplete,
    hasEndedBadly: hasFailed,
    isPending,
    isCancelling,
    setIsCancelling,
    isSubmitted,
    setIsSubmitted,
    canGoOn,
    canCancel,
    isHeld,
    problem: order && problem(),
    texts: useTexts(order, paid.payment, token, gas.networkGasText),
  };
}

export type ThorchainOrderView = ReturnType<typeof useThorchainOrderView>;

type Payment = ReturnType<typeof useThorchainNvtPayment>;
type Token = ReturnType<typeof useTokenNames>;

function useTokenNames(payment: Payment, isActive: boolean) {
  const identifier = useThorchainToken();
  const { data } = useNVTDetail(identifier, isActive);
  return {
    identifier,
    symbol: data?.symbol || "TOVI",
    decimals: decimalsFromUnitScale(data?.unitScale) ?? payment.decimals,
  };
}

const sumOf = (...amounts: string[]): string | undefined =>
  amounts.every((amount) => /^\d+$/.test(amount))
    ? String(amounts.reduce((sum, amount) => sum + BigInt(amount), 0n))
    : undefined;

/** Amounts and fees, written out. */
function useTexts(
  order: ThorchainOrder | undefined,
  { gasless, fee }: Payment,
  { symbol, decimals, identifier }: Token,
  coinFeeText: string | undefined,
) {
  const kelvFee = useServerConfigStore((state) => state.serverConfig?.defaultGasFee);
  if (!order) return undefined;
  const isSell = isThorchainSell(order);
  const isGasless = isSell && gasless;
  const inToken = (amount: string | undefined) =>
    decimals === undefined ? "" : formatThorchainRawWithSymbol(amount, decimals, symbol);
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
