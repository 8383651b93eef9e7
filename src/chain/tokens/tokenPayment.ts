// What the node is asked for a transaction with user tokens. Amounts are in sub-units of the token, fees in those of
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
  /** As text. */
  memo?: string;
  /** When the transfer is gasless, the sponsor's price in the token: not sent, for the receipt. */
  fee?: string;
  /** A sponsor pays the network fee, and takes his price in the token. */
  gasless?: boolean;
  minConfirmations?: number;
  /** Never sent: ties what was made and signed to the order that it is for. */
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
      // What a sponsor refuses he refuses again.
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
