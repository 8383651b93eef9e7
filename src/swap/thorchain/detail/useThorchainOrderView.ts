/*
 * Builds the state of one order's page from its id. The polled order flows into the payment hooks,
 * and the hash and in-flight state they yield, together with the time left, decide which action is
 * offered. That offer in turn decides whether network gas is looked up, whether the page is
 * blocked and which problem is shown, so the order of these steps matters. Polling, the countdown
 * and the sync of the token leg share one activity flag, which drops when the page loses focus or
 * starts closing.
 */
import { useIsFocused } from "@react-navigation/native";
import { type RefObject, useEffect, useState } from "react";
import type { KeyedText } from "@/i18n/keys";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useSecondsLeft } from "../../progress/useSecondsLeft";
import { listOpenedThorchainOrder } from "../banners/listThorchainOrder";
import {
  isThorchainCoinDepositInFlight,
  thorchainSettledDepositHash,
} from "../deposit/depositRecords";
import { UNKNOWN_OUTCOME } from "../deposit/reportDeposit";
import { useThorchainBuyNetworkGas } from "../deposit/useThorchainBuyNetworkGas";
import { useThorchainCoinDeposit } from "../deposit/useThorchainCoinDeposit";
import { isThorchainSell, lastThorchainLeg, type ThorchainOrder } from "../relay/thorchainOrder";
import { useThorchainOrder } from "../relay/thorchainQueries";
import { isThorchainProgressFailed } from "../relay/thorchainSteps";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { useSyncTokenLeg } from "../tokenLeg/syncTokenLeg";
import { useThorchainNvtPayment } from "../tokenLeg/useThorchainNvtPayment";
import { offeredThorchainAction } from "./offeredThorchainAction";
import { type TokenNames, useThorchainTexts, useTokenNames } from "./useThorchainTexts";

/**
 * "progress" forces the progress view, while "summary" is only a starting point: a paid or failed
 * order shows its progress anyway.
 */
export type ThorchainView = "summary" | "progress";

/**
 * The boolean takes part in rendering. The ref can be read at any moment without waiting for a
 * render, and is handed to the order query.
 */
type Closing = { closing: boolean; closingRef: RefObject<boolean> };

/** The order, polled while its page is in view, and the time left to pay for it. */
function useFollowedOrder(orderId: string, { closing, closingRef }: Closing) {
  const networkMode = useCurrentAccountNetworkMode();
  const { signer } = useThorchainSigner();
  const isActive = useIsFocused() && !closing;
  const { order, query } = useThorchainOrder(networkMode, orderId, signer, {
    enabled: isActive,
    closingRef,
  });
  // Data left in the query cache by an earlier visit doesn't count as an answer. Until this mount
  // has its own, the countdown gets no time to count from.
  const hasAnswer = query.isFetchedAfterMount && query.isSuccess;
  const answeredAt = hasAnswer ? query.dataUpdatedAt : undefined;
  const secondsLeft = useSecondsLeft(
    order && { ...order, swap_id: order.id },
    answeredAt,
    isActive,
  );
  // A request that's paused until the connection returns may wait forever. The device's own copy is shown instead, and
  // stays visible when the request continues.
  const isWaiting = query.fetchStatus === "paused";
  const [hasWaited, setHasWaited] = useState(isWaiting);
  // Setting state during a render makes React run the hook again at once, and the guard keeps that
  // from looping. The flag is never reset, so the loading state doesn't come back after a pause.
  if (isWaiting && !hasWaited) setHasWaited(true);
  const hasFailed = !signer || query.isError || isWaiting;
  return {
    order,
    query,
    signer,
    isActive,
    secondsLeft,
    hasFailed,
    isLoading: isActive && !hasFailed && !hasWaited && !query.isFetchedAfterMount,
  };
}

/** The order's payment and its state. */
function usePaymentOf(order: ThorchainOrder | undefined, isActive: boolean) {
  const payment = useThorchainNvtPayment(order);
  const deposit = useThorchainCoinDeposit(order);
  // A hook can't be skipped on some renders, so an inactive page passes no order instead.
  useSyncTokenLeg(isActive ? order : undefined);
  const isSell = order !== undefined && isThorchainSell(order);
  const token = payment.record;
  // The relay's hash comes first, then the one recorded on this device. For a sell, a recorded
  // hash counts only once it's submitted. The closing `|| undefined` turns false or an empty
  // string into undefined, because the caller treats any other value as paid.
  const hash = isSell
    ? order.legs?.nvt?.source_tx_hash || (token?.submitted && token.txHash) || undefined
    : (order && lastThorchainLeg(order)?.deposit_tx_hash) ||
      thorchainSettledDepositHash(deposit.record);
  /** The payment is signed, and may or may not arrive. */
  const isOutcomeUnknown = isSell
    ? !!token?.txHash && !token.submitted
    : order !== undefined && isThorchainCoinDepositInFlight(deposit.record, order.status);
  return { payment, deposit, hash, isOutcomeUnknown };
}

/** Adds an opened order to the banners on the home screens if it's still in progress. */
function useListedOrder(
  order: ThorchainOrder | undefined,
  { identifier, symbol }: TokenNames,
): void {
  const networkMode = useCurrentAccountNetworkMode();
  const accountName = useCurrentAccount()?.name ?? "";
  // The token's identifier and symbol are separate dependencies because their containing object is
  // new on every render. Depending on that object would run the effect each time.
  useEffect(() => {
    if (!order) return;
    listOpenedThorchainOrder(order, { accountName, networkMode, token: { identifier, symbol } });
  }, [order, accountName, networkMode, identifier, symbol]);
}

export function useThorchainOrderView(orderId: string, opened: ThorchainView, transition: Closing) {
  const { isActive, ...followed } = useFollowedOrder(orderId, transition);
  const { order, secondsLeft } = followed;
  const paid = usePaymentOf(order, isActive);
  const { payment, deposit, hash, isOutcomeUnknown } = paid;
  // While this is true, the order counts as paid even without a hash, and the message about an
  // unknown outcome is held back.
  const [isSubmitted, setIsSubmitted] = useState(false);
  const [isCancelling, setIsCancelling] = useState(false);

  const isPaid = hash !== undefined || isSubmitted;
  const isPending = payment.isPending || deposit.isPending || isCancelling;
  const isProgress =
    isPaid ||
    opened === "progress" ||
    (order !== undefined && isThorchainProgressFailed(order.status));
  // Only exactly 0 seconds ends the time to pay. An unknown time left doesn't, so an order isn't
  // treated as over before its countdown is known.
  const offer = order
    ? offeredThorchainAction(order, {
        isPaid,
        isOutcomeUnknown,
        canDeposit: deposit.canDeposit,
        isSubmitted,
        isOver: secondsLeft === 0,
        isPending,
        isFollowed: isProgress,
      })
    : "nothing";

  // Gas matters only while payment is offered, so this has to follow the offer.
  const gas = useThorchainBuyNetworkGas(order, isActive && offer === "pay");
  const isSell = order !== undefined && isThorchainSell(order);
  const isReady = isSell ? payment.ready : !gas.loading && !gas.failure;

  // The first match wins. An unknown outcome is checked before the offer, so it's reported even
  // when paying isn't offered. Errors of the token payment and of gas are left out unless the
  // offer is to pay, and a finished order no longer shows an old deposit failure.
  const problem = (): KeyedText | undefined => {
    if (!order || isPending) return undefined;
    const depositFailure = offer === "done" ? undefined : deposit.failure;
    if (isOutcomeUnknown && !isSubmitted) return depositFailure ?? { key: UNKNOWN_OUTCOME };
    if (offer !== "pay") return depositFailure;
    if (payment.errorKey) return { key: payment.errorKey };
    if (isSell && (payment.hasTokenFailed || payment.hasKelvFailed)) {
      return { key: "common:networkUnstable" };
    }
    return depositFailure ?? gas.failure;
  };

  const token = useTokenNames(payment, isActive);
  // Once the page is closing, no order is passed, so a late answer can't add it to the banners.
  useListedOrder(transition.closing ? undefined : order, token);

  return {
    ...followed,
    ...paid,
    token,
    gas,
    isProgress,
    isPending,
    isCancelling,
    setIsCancelling,
    setIsSubmitted,
    offer,
    /** The order can't be paid at the moment. */
    isBlocked: isPending || (offer === "pay" && !isReady),
    problem: problem(),
    texts: useThorchainTexts(order, payment, token, gas.networkGasText),
  };
}

export type ThorchainOrderView = ReturnType<typeof useThorchainOrderView>;
