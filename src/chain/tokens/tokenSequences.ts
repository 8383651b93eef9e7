import type { DAZAccount } from "@/user/accounts/account";
import type { PaymentSteps } from "../payment/makeSignSend";
import { usePaymentSequence, type SequenceCallbacks } from "../payment/usePaymentSequence";
import {
  burnSteps,
  memoInHex,
  mintSteps,
  registerSteps,
  transferSteps,
  type NvtBurnRequest,
  type NvtMintRequest,
  type NvtRegisterRequest,
  type NvtTransferRequest,
} from "./tokenPayment";
import type { UnsignedTokenTransaction } from "./tokenTransactions";

const noAccountMessage = "NVT account unavailable";

/**
 * One transfer of tokens from the current account. It ends where another account or network has taken its place; a
 * further try uses again what was made by then.
 */
export const useNVTTransferSequence = (callbacks: SequenceCallbacks<NvtTransferRequest> = {}) =>
  usePaymentSequence<NvtTransferRequest, UnsignedTokenTransaction>(
    {
      stepsOf: transferSteps,
      transferOf: ({ identifier: asset, recipients, memo = "", fee = "", gasless = false }) => ({
        asset,
        recipients,
        memo: memoInHex(memo),
        fee: { subUnits: fee, isInToken: gasless },
      }),
      tokenOf: ({ identifier }) => identifier,
      keyOf: (request) => (request.gasless ? { ...request, fee: "" } : request),
      noAccountMessage,
      accountChangedMessage: "NVT payment account or network changed",
      keepsMade: true,
    },
    callbacks,
  );

/** What an issuer does with a token. After a success the same again is done again. */
const useIssuerSequence = <Request extends object>(
  stepsOf: (account: DAZAccount, request: Request) => PaymentSteps<UnsignedTokenTransaction>,
  callbacks: SequenceCallbacks<Request>,
) =>
  usePaymentSequence<Request, UnsignedTokenTransaction>(
    {
      stepsOf,
      tokenOf: (request) => (request as { identifier?: string }).identifier,
      noAccountMessage,
      paysAnew: true,
    },
    callbacks,
  );

export const useNVTMint = (callbacks: SequenceCallbacks<NvtMintRequest> = {}) =>
  useIssuerSequence(mintSteps, callbacks);
export const useNVTBurn = (callbacks: SequenceCallbacks<NvtBurnRequest> = {}) =>
  useIssuerSequence(burnSteps, callbacks);
export const useNVTRegister = (callbacks: SequenceCallbacks<NvtRegisterRequest> = {}) =>
  useIssuerSequence(registerSteps, callbacks);
