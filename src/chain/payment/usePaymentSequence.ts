import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { getTaskExecutionState } from "@/base/failures/taskExecutionState";
import type { MadeTransaction, SignedTransaction } from "../node/dazTransaction";
import {
  createPayment,
  type PaymentResult,
  type PaymentStep,
  type PaymentWatch,
} from "./makeSignSend";

export type SequenceCallbacks<Params, Made = MadeTransaction> = {
  // Each of the three may end the run before the next call to the node by throwing.
  onBeforeMake?: (params: Params) => unknown;
  onBeforeSign?: (params: Params) => unknown;
  /** The last moment to write down what is about to be sent. */
  onBeforeSend?: (txid: string, signedTransactionData: string) => unknown;
  /** "unknown": the payment may be on its way. What this throws is ignored. */
  onBroadcastResult?: (txid: string, outcome: "submitted" | "unknown") => unknown;
  onSuccess?: (result: PaymentResult<Made, SignedTransaction>) => void;
  /** `isOutcomeOpen`: the payment may be on its way; the next trigger sends the same one again. */
  onError?: (error: Error, isOutcomeOpen: boolean) => void;
};

export type Payment<Made> = ReturnType<typeof createPayment<Made, SignedTransaction>>;

type Sequence<Params, Made> = {
  /** Runs the payment with the steps that the parameters ask for. */
  pay: (
    params: Params,
    payment: Payment<Made>,
    watch: PaymentWatch<SignedTransaction>,
  ) => Promise<PaymentResult<Made, SignedTransaction>>;
  /** A made transaction is used again after a callback or a check has stopped the run. */
  keepsMade?: boolean;
  /** A success is forgotten at once: the same parameters are then another payment. */
  paysAnew?: boolean;
};

/**
 * One payment of a screen, with its state for the interface. Its callbacks run also after the screen has gone.
 */
export function usePaymentSequence<Params, Made extends MadeTransaction>(
  { pay, keepsMade, paysAnew = false }: Sequence<Params, Made>,
  callbacks: SequenceCallbacks<Params, Made>,
) {
  const latest = useRef(callbacks);
  useEffect(() => {
    latest.current = callbacks;
  });
  const [payment] = useState(() => createPayment<Made, SignedTransaction>({ keepsMade }));
  const [currentStep, setCurrentStep] = useState<PaymentStep>(0);
  const pending = useRef<Promise<PaymentResult<Made, SignedTransaction>>>(undefined);

  const { mutateAsync, reset, ...state } = useMutation({
    mutationFn: (params: Params) => {
      // Until the payment's turn comes, the step of the last try would say that something is on its way.
      if (!payment.isOpen()) setCurrentStep(0);
      return pay(params, payment, {
        onStep: setCurrentStep,
        onBeforeMake: () => latest.current.onBeforeMake?.(params),
        onBeforeSign: () => latest.current.onBeforeSign?.(params),
        onBeforeSend: ({ txid, signedTransactionData }) =>
          latest.current.onBeforeSend?.(txid, signedTransactionData),
        onBroadcastResult: (txid, outcome) => latest.current.onBroadcastResult?.(txid, outcome),
      });
    },
    onSuccess: (result) => {
      if (paysAnew) payment.reset();
      try {
        latest.current.onSuccess?.(result);
      } catch (error) {
        // The cache would turn it into a failure of the payment, which is made.
        console.error("[payment] made, but its bookkeeping failed:", error);
      }
    },
    onError: (error) => {
      console.error("❌ Sequence mutation failed:", error);
      latest.current.onError?.(error, payment.isOpen());
    },
  });

  /** Joins the run that is under way, if there is one. */
  const triggerAsync = (params: Params) => {
    const run = (pending.current ??= mutateAsync(params));
    const end = () => {
      if (pending.current === run) pending.current = undefined;
    };
    run.then(end, end);
    return run;
  };

  return {
    triggerAsync,
    /** Does nothing while a run is under way. */
    trigger: (params: Params) => void triggerAsync(params).catch(() => undefined),
    isLoading: state.isPending,
    data: state.data,
    isError: state.isError,
    error: state.error,
    apiState: getTaskExecutionState(state),
    currentStep,
    isOutcomeOpen: state.isError && payment.isOpen(),
    reset: () => {
      pending.current = undefined;
      payment.reset();
      setCurrentStep(0);
      reset();
    },
  };
}
