// Requests to the node for transactions with user tokens. Amounts are in sub-units of the token, fees in sub-units of
// KELV.
import { utf8ToBytes, bytesToHex } from "@noble/hashes/utils.js";
import type { DAZAccount } from "@/user/accounts/account";
import { accountParams } from "../node/dazAccount";
import type { Recipient } from "../node/dazTransaction";
import { paymentSteps } from "../payment/kelvPayment";
import { retryStep } from "../payment/makeSignSend";
import {
  makeNVTBurn,
  makeNVTMint,
  makeNVTTransfer,
  registerNVT,
  type UnsignedTokenTransaction,
  type RegisterParams,
} from "./tokenTransactions";

export type NvtTransferRequest = {
  identifier: string;
  recipients: Recipient[];
  /** Plain text. */
  memo?: string;
  /** If the transfer is gasless, this is the sponsor's price in the token. It isn't sent, only shown on the receipt. */
  fee?: string;
  /** A sponsor pays the network fee, and charges for it in the token. */
  gasless?: boolean;
  minConfirmations?: number;
  /** Ties the transaction to its order, so that it's never reused for another one. Not sent to the node. */
  paymentBindingKey?: string;
};

export type NvtMintRequest = { identifier: string; recipients: Recipient[]; fee: string };
export type NvtBurnRequest = { identifier: string; amount: string; fee: string };
export type NvtRegisterRequest = Omit<
  RegisterParams,
  "detectorRootKey" | "privacyLevel" | "changeAddress" | "issuers"
>;

const ownerOf = (account: DAZAccount) => ({
  ...accountParams(account),
  changeAddress: account.shortAddress ?? "",
});

export const memoInHex = (memo: string): string => bytesToHex(utf8ToBytes(memo));

export function transferSteps(account: DAZAccount, request: NvtTransferRequest) {
  const { identifier, recipients, memo, fee, gasless, minConfirmations } = request;
  const params = {
    ...ownerOf(account),
    identifier,
    recipients,
    minConfirmations,
    memo: memo === undefined ? undefined : memoInHex(memo),
    ...(gasless ? { gasless: true as const } : { fee }),
  };
  return paymentSteps<UnsignedTokenTransaction>(
    account,
    (networkMode) => {
      const make = () => makeNVTTransfer(params, networkMode);
      // A sponsor that refuses once will refuse again, so there's no retry.
      return gasless ? make() : retryStep(make);
    },
    { recipients, failure: "NVT Transfer Sign failed" },
  );
}

export const mintSteps = (account: DAZAccount, request: NvtMintRequest) =>
  paymentSteps<UnsignedTokenTransaction>(
    account,
    (networkMode) => retryStep(() => makeNVTMint({ ...ownerOf(account), ...request }, networkMode)),
    { recipients: request.recipients, failure: "NVT Mint Sign failed" },
  );

export const burnSteps = (account: DAZAccount, request: NvtBurnRequest) =>
  paymentSteps<UnsignedTokenTransaction>(
    account,
    (networkMode) => retryStep(() => makeNVTBurn({ ...ownerOf(account), ...request }, networkMode)),
    { failure: "NVT Burn Sign failed" },
  );

/** The account becomes the token's only issuer. */
export function registerSteps(account: DAZAccount, request: NvtRegisterRequest) {
  const owner = ownerOf(account);
  const params = { ...owner, issuers: [owner.changeAddress], ...request };
  return paymentSteps<UnsignedTokenTransaction>(
    account,
    (networkMode) => retryStep(() => registerNVT(params, networkMode)),
    { failure: "NVT Register Sign failed" },
  );
}
