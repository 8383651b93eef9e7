import type { UnsignedTransaction } from "../node/dazTransaction";
import { kelvPaymentSteps, type KelvTransferRequest } from "./kelvPayment";
import { usePaymentSequence, type SequenceCallbacks } from "./usePaymentSequence";

/** One payment in KELV from the current account. */
export const useMakeSignSendSequence = (callbacks: SequenceCallbacks<KelvTransferRequest> = {}) =>
  usePaymentSequence<KelvTransferRequest, UnsignedTransaction>(
    {
      stepsOf: kelvPaymentSteps,
      transferOf: ({ recipients, memo = "", fee }) => ({
        asset: "KELV",
        recipients,
        memo,
        fee: { subUnits: fee, isInToken: false },
      }),
      noAccountMessage: "DAZ account required",
    },
    callbacks,
  );
