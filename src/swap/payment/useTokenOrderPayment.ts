/*
 * Pays a swap order's deposit in a user token and keeps a saved record of the payment, so that an
 * interrupted one can be picked up again. `execute` is the entry point: it resumes the payment if
 * the record has a transaction hash, and otherwise starts a new one. A new payment goes through
 * its checks, saves the chosen terms and then triggers the transfer sequence, whose recorder works
 * on the same scope. The saved records and the in-memory list of running payments are shared
 * between screens, and both are looked up by a key derived from that scope.
 */
import { onlineManager } from "@tanstack/react-query";
import { useRef, useState, useSyncExternalStore } from "react";
import { create } from "zustand";
import { isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { getNvtRecipientErrorKey } from "@/base/addresses/recipient";
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { createStepRunner } from "@/base/async/createStepRunner";
import { withTimeout } from "@/base/async/withTimeout";
import { entryOf } from "@/base/collections/entriesByName";
import { API_TIMEOUT, PrivacyLevel } from "@/base/config/constants";
import { hasFailed } from "@/base/query/useApiState";
import { getDAZUserStatus } from "@/chain/node/dazAccount";
import { NODE_ERROR } from "@/chain/node/methods";
import { isPaidElsewhere } from "@/chain/tokens/paidElsewhere";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { refreshTokens, useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useNVTTransferSequence } from "@/chain/tokens/tokenSequences";
import type { TextKey } from "@/i18n/keys";
import { isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import {
  assertPayer,
  recordOf,
  resumeTokenPayment,
  tokenPaymentRecorder,
  type TokenOrder,
} from "./tokenPayment";
import {
  hasSwapNvtBalance,
  nvtTransferErrorKey,
  swapNvtPaymentKey,
  SwapNvtPaymentError,
  type SwapNvtPaymentChoice,
  type SwapNvtPaymentRecord,
} from "./tokenPaymentRules";
import { useSwapNvtGas } from "./useSwapNvtGas";
import { useSwapNvtPaymentStore } from "./useSwapNvtPaymentStore";

/** Payments in progress, whichever screen started them. */
const useRunningPaymentsStore = create<{ keys: readonly string[] }>(() => ({ keys: [] }));

/**
 * Reads the store at the time of the call, so a callback from an older render still sees the
 * current keys.
 */
const isRunning = (key: string): boolean => useRunningPaymentsStore.getState().keys.includes(key);

const setRunning = (key: string, isOn: boolean): void =>
  useRunningPaymentsStore.setState(({ keys }) => {
    // Removing the key first keeps it from being listed twice. With ["a"], switching "a" on gives
    // ["a"] again, and switching it off gives [].
    const others = keys.filter((other) => other !== key);
    return { keys: isOn ? [...others, key] : others };
  });

const UNKNOWN_OUTCOME: TextKey = "otherAssets:swap.nvtGas.errors.unknown";

/** Only pseudonym addresses of DAZ accounts can receive a payment whose fee is paid in the token. */
export const isSwapNvtGaslessDepositSupported = (
  depositAddress: string | undefined,
  gasless: boolean,
): boolean => !gasless || isDAZPseudonymCTAddress(depositAddress ?? "");

/** Pays an order in a user token, or resumes its saved payment. */
export function useTokenOrderPayment(order: TokenOrder | undefined, identifier: string) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const accountAddress = account?.shortAddress ?? "";
  // Identifies one payment. The fallbacks let the hooks below run on every render, even before the
  // account or order is known.
  const scope = { networkMode, accountAddress, swapId: order?.swapId ?? "" };
  const key = swapNvtPaymentKey(scope);

  const { persist } = useSwapNvtPaymentStore;
  // Until the saved payments have loaded, a missing record doesn't mean that nothing was paid.
  const hydrated = useSyncExternalStore(persist.onStatus, persist.hasLoaded);
  const record = useSwapNvtPaymentStore(({ payments }) => entryOf(payments, key));
  // A recorded hash ends this phase: the token and gas hooks are told so, and the fee and decimals
  // below come from the record instead.
  const isPayable = !!order?.isPayable && !record?.txHash;
  const detail = useNVTDetail(identifier, isPayable);
  const token = detail.data ?? undefined;
  const gas = useSwapNvtGas(identifier, isPayable, scope.swapId);

  // The saved choice comes first, then the order's preference, then the gas hook's result. Because
  // of `??`, a saved `false` still counts: it wins over a `prefersTokenFee` of `true`.
  const gasless = record?.gasless ?? order?.prefersTokenFee ?? gas.gasless;
  // This counts only what is paid in the token, so it is "0" when the fee is paid in KELV.
  // Undefined means that a fee in the token was chosen but has no price yet.
  const fee = record?.txHash ? record.fee : gasless ? gas.fee : "0";
  const decimals = record?.txHash ? record.decimals : decimalsFromUnitScale(token?.unitScale);

  const isPending = useRunningPaymentsStore(({ keys }) => keys.includes(key));
  // Stored with its key, so the message disappears when the hook moves on to another order or
  // account.
  const [failure, setFailure] = useState<{ key: string; text: TextKey }>();

  /** The terms of the payment in progress. */
  const attempt = useRef<SwapNvtPaymentChoice>(undefined);
  // The check before sending reads `attempt`, so `payNew` has to set it before triggering the
  // sequence. Otherwise this throws.
  const sequence = useNVTTransferSequence({
    onBeforeSend: async () => {
      if (!attempt.current || !order) throw new Error("Payment unavailable");
      await order.assertPayable(attempt.current);
    },
    recorder: tokenPaymentRecorder(scope, {
      accountName: account?.name,
      listedAs: order?.listedAs,
      symbol: token?.symbol,
    }),
  });
  // Goes from checks to side effects: local conditions, the order's terms, earlier payments and
  // fresh balances come first, and only then is the choice saved and the transfer triggered. A
  // refused attempt therefore leaves the saved choice as it was.
  const payNew = async (tokenOrder: TokenOrder): Promise<string> => {
    const unavailable = () => new SwapNvtPaymentError("unavailable");
    const { amount, depositAddress, createdAt } = tokenOrder;
    // The account's own address has to pass the same checks as the deposit address. With a fee in
    // the token, both must be pseudonym addresses.
    const isValid =
      account &&
      isDAZAccount(account) &&
      account.privacyLevel === PrivacyLevel.pseudonym &&
      [accountAddress, depositAddress].every(
        (address) =>
          address !== "" &&
          !getNvtRecipientErrorKey(address) &&
          isSwapNvtGaslessDepositSupported(address, gasless),
      );
    if (!isValid || fee === undefined || decimals === undefined) throw unavailable();
    // A record without a hash can exist here, because `chooseGasless` saves one before any
    // payment. It must still fit the order's present terms.
    if (record && !tokenOrder.matches(record)) throw new SwapNvtPaymentError("changed");
    const choice = { identifier, amount, depositAddress, gasless, fee, decimals };
    // The awaited steps below go through a runner that holds the payer check. The direct call
    // makes the same check before the first step starts.
    const runStep = createStepRunner(() => assertPayer(scope));
    assertPayer(scope);
    await runStep(tokenOrder.assertPayable(choice));
    const deposit = { identifier, amount, recipient: depositAddress, createdAt };
    const paidCheck = isPaidElsewhere({ ...deposit, ownRecords: useSwapNvtPaymentStore });
    if (await runStep(paidCheck)) throw new SwapNvtPaymentError("changed");

    // Otherwise, the refetch would wait for a connection, and the order would be paid whenever there is one.
    if (!onlineManager.isOnline()) throw new Error("No connection");
    const refetching = withTimeout(API_TIMEOUT, detail.refetch(), "No response");
    // `refetch` normally resolves even when the request fails, and may then return older data, so
    // `isError` has to be checked too.
    const { data: fresh, isError } = await runStep(refetching);
    if (isError || fresh?.identifier !== identifier) throw new Error("Balance unavailable");
    // Amounts are in sub-units, so another scale changes their value: "150" is 1.5 with two
    // decimals but 0.15 with three.
    if (decimalsFromUnitScale(fresh.unitScale) !== decimals) {
      throw new SwapNvtPaymentError("changed");
    }
    if (!hasSwapNvtBalance(fresh.txMaxSpendable, amount, fee)) {
      throw Object.assign(new Error("Token balance too low"), {
        code: NODE_ERROR.TOKEN_BALANCE_TOO_LOW,
      });
    }
    // A fee in KELV needs its own balance check. With a fee of 100, a spendable balance of 100
    // passes and 99 is refused. The format is checked first because `BigInt` throws on malformed
    // text.
    if (!gasless) {
      const { detectorRootKey } = account;
      const privacyLevel = PrivacyLevel.pseudonym;
      const { txMaxSpendable } = await runStep(
        getDAZUserStatus({ detectorRootKey, privacyLevel }, networkMode),
      );
      if (!isUnsignedAmount(txMaxSpendable) || BigInt(txMaxSpendable) < BigInt(gas.nativeFee)) {
        throw Object.assign(new Error("No KELV for the fee"), { code: NODE_ERROR.NO_KELV_FOR_FEE });
      }
    }
    // Saved before the transfer is triggered, so the terms are already on record when a
    // transaction is made.
    await runStep(useSwapNvtPaymentStore.getState().save(scope, choice));
    attempt.current = choice;
    // The transaction that an earlier attempt prepared may have expired.
    sequence.reset();
    // `fee` is "0" if the token doesn't pay for the transfer, so the KELV fee has to be passed
    // instead.
    const { sendResult } = await sequence.triggerAsync({
      identifier,
      fee: gasless ? fee : gas.nativeFee,
      gasless,
      recipients: [{ amount, recipient: depositAddress }],
    });
    return sendResult.txHash;
  };

  // Completes a payment that already has a hash. If the record says it was submitted, nothing is
  // left to do. If the order already shows the same hash, only the record is updated. Otherwise
  // `resumeTokenPayment` takes over, and any outcome except "submitted" is thrown for `execute` to
  // report.
  const resume = async (tokenOrder: TokenOrder, kept: SwapNvtPaymentRecord): Promise<string> => {
    const { txHash = "" } = kept;
    if (!tokenOrder.matches(kept)) throw new SwapNvtPaymentError("changed");
    if (kept.submitted) return txHash;
    const deposit = await tokenOrder.readDeposit();
    // No hash on the order only means that the deposit hasn't been seen there. A different hash
    // means that another transaction paid it.
    if (deposit.txHash && deposit.txHash !== txHash) throw new SwapNvtPaymentError("changed");
    // Resending is allowed only if the order was still waiting for its deposit when it was read
    // above.
    const options = { symbol: token?.symbol, mayResend: async () => deposit.isAwaited };
    if (deposit.txHash) {
      await tokenPaymentRecorder(scope, options).settle(txHash, "submitted");
      return txHash;
    }
    const result = await resumeTokenPayment(scope, kept, options);
    if (result.outcome === "submitted") return txHash;
    throw result.failure;
  };

  /**
   * Resolves to the transaction's hash once the node has it, otherwise to undefined. If the attempt failed, `errorKey`
   * says why.
   */
  const execute = async (onFailure?: (text: TextKey) => void): Promise<string | undefined> => {
    // These cases return without setting a failure. Nothing is awaited between the `isRunning`
    // check and `setRunning`, so a double tap can't start two payments.
    if (!order || !persist.hasLoaded() || !(record || gas.ready) || isRunning(key)) {
      return undefined;
    }
    setRunning(key, true);
    setFailure(undefined);
    try {
      // Read from the store again, since the record from the last render may be out of date.
      const kept = recordOf(scope);
      const txHash = kept?.txHash ? await resume(order, kept) : await payNew(order);
      refreshTokens();
      return txHash;
    } catch (error) {
      // Once a hash is recorded, the transaction may have gone out despite the error, so the text
      // mustn't claim that the payment failed. A `SwapNvtPaymentError` keeps its own text.
      const isOutcomeUnknown = !!recordOf(scope)?.txHash && !(error instanceof SwapNvtPaymentError);
      const text = isOutcomeUnknown ? UNKNOWN_OUTCOME : nvtTransferErrorKey(error);
      setFailure({ key, text });
      onFailure?.(text);
      return undefined;
    } finally {
      setRunning(key, false);
    }
  };

  // Saves how the fee is paid, and the new record then decides `gasless`. The choice is locked
  // while a payment runs and once a hash exists. Switching to the token requires a known price.
  const chooseGasless = async (on: boolean): Promise<void> => {
    const mayChoose = order && decimals !== undefined && !record?.txHash && !isRunning(key);
    if (!mayChoose || (on && gas.fee === undefined)) return;
    setFailure(undefined);
    const { amount, depositAddress } = order;
    const price = on ? gas.fee! : "0";
    const choice = { identifier, amount, depositAddress, gasless: on, fee: price, decimals };
    await useSwapNvtPaymentStore
      .getState()
      .save(scope, choice)
      .catch(() => setFailure({ key, text: "otherAssets:swap.nvtGas.errors.storage" }));
  };

  const isTokenKnown = decimals !== undefined && token?.identifier === identifier;
  return {
    execute,
    chooseGasless,
    gasless,
    /** In the token's sub-units. Undefined if the fee should be paid in the token but can't be. */
    fee,
    decimals,
    record,
    token,
    /** The token's details couldn't be loaded. */
    hasTokenFailed: isPayable && identifier !== "" && hasFailed(detail),
    /** The account's KELV balance couldn't be loaded. It decides how the fee is paid. */
    hasKelvFailed: isPayable && record === undefined && gas.hasFailed,
    isTokenLoading:
      isPayable && identifier !== "" && detail.data === undefined && !hasFailed(detail),
    hydrated,
    eligible: gas.eligible,
    // A function rather than a value, so the answer reflects the stores at the moment of
    // cancelling.
    canCancel: () => persist.hasLoaded() && !recordOf(scope)?.txHash && !isRunning(key),
    isPending,
    errorKey: failure?.key === key ? failure.text : undefined,
    ready: hydrated && (!!record?.txHash || (isTokenKnown && (record !== undefined || gas.ready))),
    unavailable: gasless && fee === undefined,
    depositUnsupported:
      order !== undefined && !isSwapNvtGaslessDepositSupported(order.depositAddress, gasless),
    balanceInsufficient:
      order !== undefined &&
      fee !== undefined &&
      token !== undefined &&
      !hasSwapNvtBalance(token.txMaxSpendable, order.amount, fee),
  };
}
