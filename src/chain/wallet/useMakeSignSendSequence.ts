import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { getTaskExecutionState } from "@/app/base/failures/taskExecutionState";
import { accountNetworkMode, isDAZAccount } from "../accounts/account";
import { useCurrentAccount } from "../accounts/useUserStore";
import type { MadeTransaction, MakeParams, SignedTransaction } from "../node/dazTransaction";
import { kelvPaymentSteps } from "./kelvPayment";
import { createPayment, type PaymentStep } from "./makeSignSend";

export type PaymentParams = Omit<MakeParams, "utxos" | "utxoPolicy">;

type Options = {
  /** Throwing ends the run before anything is signed. */
  onBeforeSign?: (params: PaymentParams) => unknown;
  /** Throwing ends the run before anything is sent. */
  onBeforeSend?: (txid: string) => unknown;
  onBroadcastResult?: (txid: string, outcome: "submitted" | "unknown") => unknown;
  onSuccess?: () => void;
  /** `isOutcomeOpen`: the payment may be on its way; the next trigger sends the same one again. */
  onError?: (error: Error, isOutcomeOpen: boolean) => void;
};

/** One payment in KELV from the current account. Its callbacks run also after the screen has gone. */
export function useMakeSignSendSequence(options: Options = {}) {
  const account = useCurrentAccount();
  const latest = useRef(options);
  useEffect(() => {
    latest.current = options;
  });
  const [payment] = useState(() => createPayment<MadeTransaction, SignedTransaction>());
  const [currentStep, setCurrentStep] = useState<PaymentStep>(0);
  const pending = useRef<Promise<unknown>>(undefined);

  const { mutateAsync, reset, ...state } = useMutation({
    mutationFn: async (given: PaymentParams) => {
      if (!account || !isDAZAccount(account)) throw new Error("DAZ account required");
      const params = { ...given, recipients: given.recipients.map((entry) => ({ ...entry })) };
      const { detectorRootKey } = account;
      const key = JSON.stringify({ params, detectorRootKey, mode: accountNetworkMode(account) });
      return payment.run(key, kelvPaymentSteps(account, params), {
        onStep: setCurrentStep,
        onBeforeSign: () => latest.current.onBeforeSign?.(params),
        onBeforeSend: ({ txid }) => latest.current.onBeforeSend?.(txid),
        onBroadcastResult: (txid, outcome) => latest.current.onBroadcastResult?.(txid, outcome),
      });
    },
    onSuccess: () => {
      try {
        latest.current.onSuccess?.();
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

  return {
    /** Does nothing while a run is under way. */
    trigger: (params: PaymentParams) => {
      if (pending.current) return;
      const run = mutateAsync(params)
        .catch(() => undefined)
        .finally(() => {
          if (pending.current === run) pending.current = undefined;
        });
      pending.current = run;
    },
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
