import {
  accountNetworkMode,
  isDAZAccount,
  type DAZAccount,
  type UserAccount,
} from "@/user/accounts/account";
import { currentAccount, useCurrentAccount } from "@/user/accounts/useUserStore";
import type { SignedTransaction } from "../node/dazTransaction";
import type { PaymentSteps } from "../payment/makeSignSend";
import { payingFirst } from "../payment/outputs/useNvtTransferFlightStore";
import { usePaymentSequence, type SequenceCallbacks } from "../payment/usePaymentSequence";
import {
  burnSteps,
  mintSteps,
  registerSteps,
  transferSteps,
  type NvtBurnRequest,
  type NvtMintRequest,
  type NvtRegisterRequest,
  type NvtTransferRequest,
} from "./tokenPayment";
import type { MadeTokenTransaction } from "./tokenTransactions";

type Callbacks<Request> = SequenceCallbacks<Request, MadeTokenTransaction>;

function tokenAccount(account: UserAccount | undefined): DAZAccount {
  if (!account || !isDAZAccount(account)) throw new Error("NVT account unavailable");
  return account;
}

/**
 * One transfer of tokens from the current account. It ends where another account or network has taken its place; a
 * further try uses again what was made by then.
 */
export function useNVTTransferSequence(callbacks: Callbacks<NvtTransferRequest> = {}) {
  const account = useCurrentAccount();
  return usePaymentSequence<NvtTransferRequest, MadeTokenTransaction>(
    {
      keepsMade: true,
      pay: async (request, payment, watch) => {
        const payer = tokenAccount(account);
        const { detectorRootKey, shortAddress } = payer;
        const networkMode = accountNetworkMode(payer);
        const payerMark = [shortAddress, networkMode].join();
        const checkCurrent = () => {
          const current = currentAccount();
          const isSame =
            current && [current.shortAddress, accountNetworkMode(current)].join() === payerMark;
          if (!isSame) throw new Error("NVT payment account or network changed");
        };
        checkCurrent();
        const parameters = request.gasless ? { ...request, fee: "" } : request;
        const key = JSON.stringify({ parameters, detectorRootKey, networkMode });
        return payingFirst({ owner: shortAddress, token: request.identifier }, () =>
          payment.run(key, transferSteps(payer, request), { ...watch, checkCurrent }),
        );
      },
    },
    callbacks,
  );
}

/** What an issuer does with a token. After a success the same again is done again. */
function useIssuerSequence<Request>(
  stepsOf: (
    account: DAZAccount,
    request: Request,
  ) => PaymentSteps<MadeTokenTransaction, SignedTransaction>,
  callbacks: Callbacks<Request>,
) {
  const account = useCurrentAccount();
  return usePaymentSequence<Request, MadeTokenTransaction>(
    {
      paysAnew: true,
      pay: async (request, payment, watch) => {
        const issuer = tokenAccount(account);
        const { detectorRootKey, shortAddress: owner } = issuer;
        const { identifier: token } = request as { identifier?: string };
        const key = JSON.stringify({
          request,
          detectorRootKey,
          networkMode: accountNetworkMode(issuer),
        });
        return payingFirst({ owner, token }, () =>
          payment.run(key, stepsOf(issuer, request), watch),
        );
      },
    },
    callbacks,
  );
}

export const useNVTMint = (callbacks: Callbacks<NvtMintRequest> = {}) =>
  useIssuerSequence(mintSteps, callbacks);
export const useNVTBurn = (callbacks: Callbacks<NvtBurnRequest> = {}) =>
  useIssuerSequence(burnSteps, callbacks);
export const useNVTRegister = (callbacks: Callbacks<NvtRegisterRequest> = {}) =>
  useIssuerSequence(registerSteps, callbacks);
