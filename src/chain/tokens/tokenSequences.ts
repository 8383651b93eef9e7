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
 * One transfer of tokens from the current account. It stops if the user switches to another account or network. The
 * next attempt reuses what was already made and signed.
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

/** An issuer's transaction with a token. After it has succeeded, the same request starts a new one. */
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
