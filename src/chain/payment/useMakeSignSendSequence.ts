import { accountNetworkMode, isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import type { MadeTransaction, MakeParams } from "../node/dazTransaction";
import { kelvPaymentSteps } from "./kelvPayment";
import { payingFirst } from "./outputs/useNvtTransferFlightStore";
import { usePaymentSequence, type SequenceCallbacks } from "./usePaymentSequence";

type PaymentParams = Omit<MakeParams, "utxos" | "utxoPolicy">;

/** One payment in KELV from the current account. */
export function useMakeSignSendSequence(callbacks: SequenceCallbacks<PaymentParams> = {}) {
  const account = useCurrentAccount();
  return usePaymentSequence<PaymentParams, MadeTransaction>(
    {
      pay: async (params, payment, watch) => {
        if (!account || !isDAZAccount(account)) throw new Error("DAZ account required");
        const { detectorRootKey } = account;
        const key = JSON.stringify({ params, detectorRootKey, mode: accountNetworkMode(account) });
        return payingFirst({ owner: account.shortAddress }, () =>
          payment.run(key, kelvPaymentSteps(account, params), watch),
        );
      },
    },
    callbacks,
  );
}
