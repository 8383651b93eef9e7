// The deposit of an order that is paid in a user token. There's one payment per account, network, and order. Its signed
// bytes are saved before they're sent. As long as they may have arrived, retries send the same bytes.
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

/** What each kind of order provides: how to read the order, and when it may be paid. */
export type TokenOrder = {
  swapId: string;
  /** The order's ID among the account's active swaps, if it isn't `swapId`. */
  listedAs?: string;
  /** In the token's sub-units. */
  amount: string;
  depositAddress: string;
  /** In ms. 0 if unknown. */
  createdAt: number;
  /** Whether the order is waiting for its deposit, as far as the screen knows. */
  isPayable: boolean;
  /** Whether the user chose to pay the network fee in the token when placing the order. */
  prefersTokenFee?: boolean;
  matches: (choice: SwapNvtPaymentChoice) => boolean;
  /** Fetches the order again, and throws unless it can be paid on these terms now. */
  assertPayable: (choice: SwapNvtPaymentChoice) => Promise<void>;
  /** What the order's relay knows about the deposit. */
  readDeposit: () => Promise<{ txHash?: string; isAwaited: boolean }>;
};

export const recordOf = (scope: SwapNvtPaymentScope): SwapNvtPaymentRecord | undefined =>
  entryOf(useSwapNvtPaymentStore.getState().payments, swapNvtPaymentKey(scope));

/** Throws if the user has switched to another account or network. */
export function assertPayer({ accountAddress, networkMode }: SwapNvtPaymentScope): void {
  const account = currentAccount();
  const isSame =
    account?.shortAddress === accountAddress && accountNetworkMode(account) === networkMode;
  if (!isSame) throw new SwapNvtPaymentError("changed");
}

/** Saves the fee that was paid in the token, since the chain only shows what the sponsor paid. */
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
  /** If set, the order joins this account's active swaps right before its payment is first sent. */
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

/** Sends the same bytes again. If `mayResend` doesn't allow that, only asks the node whether it has them. */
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

/** Asks the node about a payment whose outcome is unknown. Sends nothing. */
export async function lookUpTokenPayment(
  scope: SwapNvtPaymentScope,
): Promise<SubmitResult | undefined> {
  const record = recordOf(scope);
  if (!record?.txHash || record.submitted) return undefined;
  return resumeTokenPayment(scope, { ...record, signedTransactionData: undefined }, {});
}
