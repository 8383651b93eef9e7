import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { getTaskExecutionState } from "@/base/errors/taskExecutionState";
import {
  accountNetworkMode,
  isDAZAccount,
  type DAZAccount,
  type UserAccount,
} from "@/user/accounts/account";
import { currentAccount, useCurrentAccount } from "@/user/accounts/useUserStore";
import type { PaidFee, PaymentChecks, PaymentRecorder } from "./recorder";
import {
  AlreadyPaidError,
  createPayment,
  type PaymentResult,
  type PaymentStep,
  type PaymentSteps,
} from "./makeSignSend";
import { withPaymentPriority } from "./outputs/useNvtTransferFlightStore";
import { findPlainPayment, plainRecorder, type PlainTransfer } from "./usePlainPaymentStore";

export type SequenceCallbacks<Params> = PaymentChecks<Params> & {
  /** Writes the payment down for an order. A transfer without one is written down all the same. */
  recorder?: PaymentRecorder;
  onSuccess?: (result: PaymentResult) => void;
  /**
   * `isOutcomeUnknown`: the payment may be on its way; the next trigger sends the same one again. `AlreadyPaidError` needs a
   * word to the user; the next trigger pays.
   */
  onError?: (error: Error, isOutcomeUnknown: boolean) => void;
};

/** What a transfer pays, and at what price. */
type Transfer = Omit<PlainTransfer, "accountAddress" | "networkMode"> & { fee: PaidFee };

type Sequence<Params, Made> = {
  stepsOf: (account: DAZAccount, params: Params) => PaymentSteps<Made>;
  /** Nothing for what pays nobody. */
  transferOf?: (params: Params) => Transfer;
  /** The token whose outputs it takes besides KELV. */
  tokenOf?: (params: Params) => string | undefined;
  /** Which requests are one payment; without it, equal ones. */
  keyOf?: (params: Params) => unknown;
  /** What is said when no account of today is the current one. */
  noAccountMessage: string;
  /** What is said where another account or network has taken the payer's place. Without it the payment goes on. */
  accountChangedMessage?: string;
  /** What was made and signed is used again after a callback or a check has stopped the run. */
  keepsMade?: boolean;
  /** A success is forgotten at once: the same parameters are then another payment. */
  paysAnew?: boolean;
};

const isSamePayer = (a: UserAccount, b: UserAccount | undefined): boolean =>
  b !== undefined &&
  a.shortAddress === b.shortAddress &&
  accountNetworkMode(a) === accountNetworkMode(b);

/** What fails here must not turn into a failure of the payment, which is made. */
export function callSafely(callback: () => void): void {
  try {
    callback();
  } catch (error) {
    console.error("[payment] made, but its bookkeeping failed:", error);
  }
}

/**
 * One payment of a screen from the current account, with its state for the interface. Its callbacks run also after
 * the screen has gone.
 */
export function usePaymentSequence<Params, Made>(
  sequence: Sequence<Params, Made>,
  callbacks: SequenceCallbacks<Params>,
) {
  const { stepsOf, transferOf, tokenOf, keyOf = (params) => params } = sequence;
  const { noAccountMessage, accountChangedMessage, keepsMade, paysAnew = false } = sequence;
  const account = useCurrentAccount();
  const latest = useRef(callbacks);
  useEffect(() => {
    latest.current = callbacks;
  });
  const [payment] = useState(() => createPayment<Made>({ keepsMade }));
  const [currentStep, setCurrentStep] = useState<PaymentStep>(0);
  const pending = useRef<Promise<PaymentResult>>(undefined);
  /** Whatever may be on its way goes on with the account that has signed it. */
  const signer = useRef<UserAccount>(undefined);

  const payerOf = (): DAZAccount => {
    const payer = payment.isOutcomeUnknown() ? signer.current : account;
    if (!payer || !isDAZAccount(payer)) throw new Error(noAccountMessage);
    return payer;
  };
  const plainTransferOf = (payer: DAZAccount, params: Params): PlainTransfer | undefined => {
    const transfer = transferOf?.(params);
    if (!transfer || latest.current.recorder) return undefined;
    const { asset, recipients, memo } = transfer;
    const { shortAddress: accountAddress = "" } = payer;
    return { asset, recipients, memo, accountAddress, networkMode: accountNetworkMode(payer) };
  };

  const pay = async (params: Params): Promise<PaymentResult> => {
    // Until the payment's turn comes, the step of the last try would say that something is on its way.
    if (!payment.isOutcomeUnknown()) setCurrentStep(0);
    const payer = payerOf();
    signer.current = payer;
    const checkCurrent = () => {
      if (accountChangedMessage && !isSamePayer(payer, currentAccount()))
        throw new Error(accountChangedMessage);
    };
    if (!payment.isOutcomeUnknown()) checkCurrent();

    const { detectorRootKey, shortAddress: owner } = payer;
    const networkMode = accountNetworkMode(payer);
    const steps = stepsOf(payer, params);
    const fee = transferOf?.(params).fee;
    const plain = plainTransferOf(payer, params);
    const { recorder } = latest.current;
    return withPaymentPriority({ owner, token: tokenOf?.(params) }, () =>
      payment.run(
        JSON.stringify({ params: keyOf(params), detectorRootKey, networkMode }),
        { ...steps, sign: async (made) => ({ ...(await steps.sign(made)), fee }) },
        {
          checkCurrent,
          onStep: setCurrentStep,
          onBeforeMake: () => latest.current.onBeforeMake?.(params),
          onBeforeSign: () => latest.current.onBeforeSign?.(params),
          onBeforeSend: () => latest.current.onBeforeSend?.(params),
          recorder: recorder ?? (plain && plainRecorder(plain)),
        },
      ),
    );
  };

  const { mutateAsync, reset, ...state } = useMutation({
    mutationFn: pay,
    onSuccess: (result) => {
      if (paysAnew) payment.reset();
      callSafely(() => latest.current.onSuccess?.(result));
    },
    onError: (error) => {
      if (error instanceof AlreadyPaidError) reset();
      else console.error("❌ Sequence mutation failed:", error);
      latest.current.onError?.(error, payment.isOutcomeUnknown());
    },
  });

  /** Joins the run that is under way, if there is one. */
  const triggerAsync = (params: Params) => {
    const run = (pending.current ??= mutateAsync(params));
    const forgetRun = () => {
      if (pending.current === run) pending.current = undefined;
    };
    run.then(forgetRun, forgetRun);
    return run;
  };

  return {
    triggerAsync,
    /** Does nothing while a run is under way. */
    trigger: (params: Params) => void triggerAsync(params).catch(() => undefined),
    /** Whether `trigger` begins with bytes that may be on their way: then nothing is to be checked before. */
    hasUnknownOutcome: async (params: Params): Promise<boolean> => {
      if (payment.isOutcomeUnknown()) return true;
      const plain = plainTransferOf(payerOf(), params);
      return plain !== undefined && (await findPlainPayment(plain)) !== undefined;
    },
    isLoading: state.isPending,
    data: state.data,
    isError: state.isError,
    error: state.error,
    apiState: getTaskExecutionState(state),
    currentStep,
    isOutcomeUnknown: state.isError && payment.isOutcomeUnknown(),
    reset: () => {
      pending.current = undefined;
      payment.reset();
      setCurrentStep(0);
      reset();
    },
  };
}
