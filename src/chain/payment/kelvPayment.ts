import type { NetworkMode } from "@/base/config/networkModes";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { accountParams } from "../node/dazAccount";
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

/** The account's keys are not in memory: the device could not unlock them. */
export class MissingKeys extends Error {
  constructor() {
    super("The account's keys are not loaded");
  }
}

/** The steps of any payment of the account, all at the node of its own network; only the making differs. */
export function paymentSteps<Made extends MadeTransaction>(
  account: DAZAccount,
  make: (networkMode: NetworkMode) => Promise<Made>,
  signFailure?: string,
): PaymentSteps<Made, SignedTransaction> {
  const { spendKeyRootSeed } = account;
  if (!spendKeyRootSeed) throw new MissingKeys();
  const owner = accountParams(account);
  const networkMode = accountNetworkMode(account);
  return {
    make: () => make(networkMode),
    sign: (made) =>
      SignDAZTransaction({ ...owner, spendKeyRootSeed, ...made }, networkMode, signFailure),
    send: (signed) => SendDAZTransaction({ ...owner, ...signed }, networkMode),
    find: (txid) => findDAZTransaction({ ...owner, txid }, networkMode),
  };
}

export const kelvPaymentSteps = (account: DAZAccount, params: MakeParams) =>
  paymentSteps<MadeTransaction>(account, (networkMode) =>
    retryStep(() => MakeDAZTransaction(params, networkMode)),
  );
