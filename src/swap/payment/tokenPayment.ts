// The deposit of an order that is paid in a user token: one payment for each account, network and order. Its bytes are
// on the device before they are sent, and only they are ever sent again.
import { pow10 } from "@/base/amounts/decimal";
import { entryOf } from "@/base/collections/entriesByName";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { PaymentRecorder } from "@/chain/payment/recorder";
import { resumePayment } from "@/chain/payment/resumePayment";
import type { SubmitResult } from "@/chain/payment/sendSigned";
import { useNvtGasFeeStore } from "@/chain/tokens/useNvtGasFeeStore";
import { accountNetworkMode } from "@/user/accounts/account";
import { currentAccount } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import {
  swapNvtPaymentKey,
  SwapNvtPaymentError,
  type SwapNvtPaymentChoice,
  type SwapNvtPaymentRecord,
  type SwapNvtPaymentScope,
} from "./tokenPaymentRules";
import { useSwapNvtPaymentStore } from "./useSwapNvtPaymentStore";

/** What a kind of order adds: how it is read, and when it may be paid. */
export type TokenOrder = {
  swapId: string;
  /** Its name among the account's running swaps, where that is another one. */
  listedAs?: string;
  /** In the token's sub-units. */
  amount: string;
  depositAddress: string;
  /** In ms; 0 when nobody can tell. */
  createdAt: number;
  /** As far as the screen knows, it waits for its deposit. */
  isPayable: boolean;
  /** How the user wanted to pay the network fee when he made it. */
  prefersTokenFee?: boolean;
  matches: (choice: SwapNvtPaymentChoice) => boolean;
  /** Reads it afresh, and throws unless it can be paid on these terms now. */
  assertPayable: (choice: SwapNvtPaymentChoice) => Promise<void>;
  /** What its relay knows of the deposit. */
  readDeposit: () => Promise<{ txHash?: string; isAwaited: boolean }>;
};

export const recordOf = (scope: SwapNvtPaymentScope): SwapNvtPaymentRecord | undefined =>
  entryOf(useSwapNvtPaymentStore.getState().payments, swapNvtPaymentKey(scope));

/** Throws when another account or network has taken the payer's place. */
export function assertPayer({ accountAddress, networkMode }: SwapNvtPaymentScope): void {
  const account = currentAccount();
  const isSame =
    account?.shortAddress === accountAddress && accountNetworkMode(account) === networkMode;
  if (!isSame) throw new SwapNvtPaymentError("changed");
}

/** What was paid in tokens; the chain tells only what the sponsor has paid. */
async function rememberGasFee(scope: SwapNvtPaymentScope, symbol?: string): Promise<void> {
  const record = recordOf(scope);
  if (!record?.gasless || !record.txHash) return;
  const unitScale = pow10(record.decimals).toNumber();
  const offers = useServerConfigStore.getState().serverConfig?.nvtConfig;
  const offer = offers?.find(({ identifier }) => identifier === record.identifier);
  const name = symbol || offer?.symbol;
  if (!Number.isSafeInteger(unitScale) || !name) return;
  const { networkMode, accountAddress } = scope;
  await useNvtGasFeeStore.getState().remember({
    networkMode,
    accountAddress,
    txHash: record.txHash,
    feeSubUnit: record.fee,
    symbol: name,
    unitScale,
  });
}

type RecorderOptions = {
  /** The swap is followed from the moment at which it may be paid. */
  accountName?: string;
  listedAs?: string;
  symbol?: string;
  mayResend?: () => Promise<boolean>;
};

export function tokenPaymentRecorder(
  scope: SwapNvtPaymentScope,
  { accountName, listedAs, symbol, mayResend = async () => false }: RecorderOptions,
): PaymentRecorder {
  const store = useSwapNvtPaymentStore.getState;
  return {
    save: async ({ txid, signedTransactionData }) => {
      await store().recordBroadcast(scope, txid, signedTransactionData);
      if (accountName) {
        const { addActiveSwapId } = useOtherAssetsStore.getState();
        addActiveSwapId(accountName, scope.networkMode, listedAs ?? scope.swapId);
      }
    },
    mayResend,
    settle: async (txid, outcome) => {
      if (outcome === "never sent") return store().clearUnsent(scope, txid);
      if (outcome === "unknown") return undefined;
      store().markSubmitted(scope, txid);
      return rememberGasFee(scope, symbol);
    },
  };
}

/** Sends the very same bytes again, or, where its order forbids that, only asks the node. */
export function resumeTokenPayment(
  scope: SwapNvtPaymentScope,
  { identifier, txHash = "", signedTransactionData }: SwapNvtPaymentRecord,
  options: RecorderOptions,
) {
  const { accountAddress, networkMode } = scope;
  return resumePayment({
    accountAddress,
    networkMode,
    token: identifier,
    signed: { txid: txHash, signedTransactionData },
    recorder: tokenPaymentRecorder(scope, options),
  });
}

/** Asks the node for a payment of which nobody knows whether it has arrived. */
export async function lookUpTokenPayment(
  scope: SwapNvtPaymentScope,
): Promise<SubmitResult | undefined> {
  const record = recordOf(scope);
  if (!record?.txHash || record.submitted) return undefined;
  return resumeTokenPayment(scope, { ...record, signedTransactionData: undefined }, {});
}
