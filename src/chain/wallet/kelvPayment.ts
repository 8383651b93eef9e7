import { getDAZAccountPrivacyLevel } from "@/app/base/addresses/addresses";
import { accountNetworkMode, type DAZAccount } from "../accounts/account";
import {
  findDAZTransaction,
  MakeDAZTransaction,
  SendDAZTransaction,
  SignDAZTransaction,
  type MadeTransaction,
  type MakeParams,
  type SignedTransaction,
} from "../node/dazTransaction";
import { retryStep, type PaymentSteps } from "./makeSignSend";

/** The three steps of a payment in KELV, all at the node of the account's own network. */
export function kelvPaymentSteps(
  account: DAZAccount,
  params: MakeParams,
): PaymentSteps<MadeTransaction, SignedTransaction> {
  const { detectorRootKey, spendKeyRootSeed } = account;
  if (!spendKeyRootSeed) throw new Error("The account's keys are not loaded");
  const owner = { detectorRootKey, privacyLevel: getDAZAccountPrivacyLevel(account) };
  const networkMode = accountNetworkMode(account);
  return {
    make: () => retryStep(() => MakeDAZTransaction(params, networkMode)),
    sign: (made) => SignDAZTransaction({ ...owner, spendKeyRootSeed, ...made }, networkMode),
    send: (signed) => SendDAZTransaction({ ...owner, ...signed }, networkMode),
    find: (txid) => findDAZTransaction({ ...owner, txid }, networkMode),
  };
}
