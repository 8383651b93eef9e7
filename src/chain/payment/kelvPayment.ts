import { isAddressOfOtherNetwork } from "@/base/addresses/recipient";
import type { NetworkMode } from "@/base/config/networkModes";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { accountParams } from "../node/dazAccount";
import {
  findDAZTransaction,
  MakeDAZTransaction,
  SendDAZTransaction,
  SignDAZTransaction,
  type UnsignedTransaction,
  type MakeParams,
  type Recipient,
} from "../node/dazTransaction";
import { retryStep, type PaymentSteps } from "./makeSignSend";
import type { SendingSteps } from "./sendSigned";

/** The account's keys aren't in memory, because the device couldn't unlock them. */
export class MissingKeysError extends Error {
  constructor() {
    super(
      "This device couldn't unlock this account's keys. Restore the account from its recovery phrase. Don't uninstall the app.",
    );
  }
}

/** Thrown if, for example, an order contains another network's address. */
export class ForeignRecipientError extends Error {
  constructor() {
    super("The recipient's address belongs to another network. Check the address.");
  }
}

/** The steps for a transaction that's already signed. They don't need the account's spend key. */
export function sendingSteps(account: DAZAccount): SendingSteps {
  const owner = accountParams(account);
  const networkMode = accountNetworkMode(account);
  return {
    send: ({ txid, signedTransactionData }) =>
      SendDAZTransaction({ ...owner, txid, signedTransactionData }, networkMode),
    find: (txid) => findDAZTransaction({ ...owner, txid }, networkMode),
  };
}

type SigningOptions = {
  recipients?: readonly Recipient[];
  /** The error message if the node's response contains no signed transaction. */
  failure?: string;
};

/**
 * The steps of any payment from the account. All of them use the node of the account's own network. Only `make` differs
 * between kinds of payments.
 */
export function paymentSteps<Made extends UnsignedTransaction>(
  account: DAZAccount,
  make: (networkMode: NetworkMode) => Promise<Made>,
  { recipients = [], failure }: SigningOptions = {},
): PaymentSteps<Made> {
  const owner = accountParams(account);
  const networkMode = accountNetworkMode(account);
  const spendKey = () => {
    if (!account.spendKeyRootSeed) throw new MissingKeysError();
    return account.spendKeyRootSeed;
  };
  return {
    ...sendingSteps(account),
    make: async () => {
      spendKey();
      const isForeign = recipients.some(({ recipient }) =>
        isAddressOfOtherNetwork(recipient, networkMode),
      );
      if (isForeign) throw new ForeignRecipientError();
      return make(networkMode);
    },
    sign: async (made) =>
      SignDAZTransaction({ ...owner, spendKeyRootSeed: spendKey(), ...made }, networkMode, failure),
  };
}

export type KelvTransferRequest = Pick<MakeParams, "recipients" | "fee" | "memo">;

export function kelvPaymentSteps(account: DAZAccount, request: KelvTransferRequest) {
  const { userID, shortAddress = "" } = account;
  const owner = { ...accountParams(account), changeAddress: userID || shortAddress };
  return paymentSteps<UnsignedTransaction>(
    account,
    (networkMode) =>
      retryStep(() =>
        MakeDAZTransaction({ ...owner, makeUnsigned: true, ...request }, networkMode),
      ),
    { recipients: request.recipients },
  );
}
