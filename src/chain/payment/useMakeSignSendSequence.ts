import type { MadeTransaction } from "../node/dazTransaction";
import { kelvPaymentSteps, type KelvTransferRequest } from "./kelvPayment";
import { usePaymentSequence, type SequenceCallbacks } from "./usePaymentSequence";

/** One payment in KELV from the current account. */
export const useMakeSignSendSequence = (callbacks: SequenceCallbacks<KelvTransferRequest> = {}) =>
  usePaymentSequence<KelvTransferRequest, MadeTransaction>(
    {
      stepsOf: kelvPaymentSteps,
      transferOf: ({ recipients, memo = "", fee }) => ({
        asset: "KELV",
        recipients,
        memo,
        fee: { subUnits: fee, isInToken: false },
      }),
      withoutAccount: "DAZ account required",
    },
    callbacks,
  );
