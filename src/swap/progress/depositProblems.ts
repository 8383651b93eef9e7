// Finds out why an order's deposit can't be paid now. The user only sees the first problem, so the order of the checks
// matters.
import { isEvmAddress } from "@/base/addresses/evmAddress";
import { classifyKelvGasShortfall, GAS_SHORTFALL_TEXT } from "@/chain/payment/shortfall";
import type { TransferGaslessSendPath } from "@/otherassets/relays/transfer/transferPath";
import type { KeyedText, TextKey, TextValues } from "@/i18n/keys";
import type { SwapNvtPayment } from "../payment/useSwapNvtPayment";
import type { SwapOrder } from "../relay/order";
import type { DepositMode } from "./depositMode";
import type { SwapWallet } from "./useSwapWallet";

/** If `mayPay` is false and there's no `problem`, something is still loading. */
export type Verdict = { mayPay: boolean; problem?: KeyedText };

const payable: Verdict = { mayPay: true };
const waiting: Verdict = { mayPay: false };
const blockedBy = (key: TextKey, values?: TextValues): Verdict => ({
  mayPay: false,
  problem: { key, values },
});

type KelvBalances = { spendable: string; total?: string } | undefined;

type SellFacts = {
  isLegacy: boolean;
  payment: SwapNvtPayment;
  /** The account's KELV balances. Undefined until they've loaded. */
  kelv: KelvBalances;
  /** The network fee, in KELV's sub-units. */
  kelvFee: string;
};

export function validateSell({ isLegacy, payment, kelv, kelvFee }: SellFacts): Verdict {
  if (isLegacy) return blockedBy("otherAssets:swap.errors.legacyNotSupported");
  if (payment.isTokenLoading) return waiting;
  if (payment.hasTokenFailed) return blockedBy("common:networkUnstable");
  if (!payment.token) return blockedBy("otherAssets:swap.errors.dolvNotConfigured");
  if (payment.depositUnsupported) return blockedBy("otherAssets:swap.nvtGas.errors.unavailable");
  if (payment.hasKelvFailed) return blockedBy("common:networkUnstable");
  if (!payment.ready) return blockedBy("common:loading");
  if (payment.unavailable) return blockedBy("otherAssets:swap.nvtGas.errors.unavailable");
  if (payment.balanceInsufficient) return blockedBy("otherAssets:swap.nvtGas.errors.insufficient");
  if (payment.gasless || !kelv) return payable;
  const shortfall = classifyKelvGasShortfall({ ...kelv, required: kelvFee });
  return shortfall ? blockedBy(GAS_SHORTFALL_TEXT[shortfall]) : payable;
}

type RelayFacts = {
  isLoading: boolean;
  /**
   * Whether the transfer relay supports the stablecoin. `isSameAsset`: whether its contract and decimals match the
   * order's.
   */
  hasAsset: boolean;
  isSameAsset: boolean;
  hasFeeChanged: boolean;
  /** Another transfer of the wallet has to finish first. */
  isOtherPending: boolean;
  path: TransferGaslessSendPath | undefined;
  /** In base units, like the next two. Undefined if unknown. */
  amount: bigint | undefined;
  fee: bigint | undefined;
  balance: bigint | undefined;
};

function validateRelay(order: SwapOrder, wallet: SwapWallet, facts: RelayFacts): Verdict {
  const token = order.token.toUpperCase();
  const native = wallet.native?.symbol ?? "";
  if (!wallet.network || wallet.network === "tron") {
    return blockedBy("otherAssets:swap.errors.chainNotSupported");
  }
  if (!wallet.payer || !wallet.privateKey) {
    return blockedBy("otherAssets:swap.errors.evmWalletNotConfigured");
  }
  if (!isEvmAddress(order.deposit_address ?? "")) {
    return blockedBy("otherAssets:swap.transferGasless.invalidDepositAddress");
  }
  if (facts.isLoading) return waiting;
  const unavailable = blockedBy("otherAssets:send.transferGaslessEligibilityUnavailable", {
    token,
  });
  if (!facts.hasAsset) return unavailable;
  if (!wallet.contract) return withoutContract(wallet);
  if (!facts.isSameAsset)
    return blockedBy("otherAssets:send.transferGaslessAssetMismatch", { token });
  if (facts.hasFeeChanged) {
    return blockedBy("otherAssets:swap.gasless.errors.feeChanged", { token });
  }
  if (facts.isOtherPending) return blockedBy("otherAssets:send.previousTransferPendingHint");
  if (facts.path === "needs_onchain_approve") {
    return blockedBy("otherAssets:send.needsOnchainApprove", { token, native });
  }
  if (!facts.path) return unavailable;
  const { amount, fee, balance } = facts;
  const isShort =
    amount !== undefined && fee !== undefined && balance !== undefined && amount + fee > balance;
  return isShort
    ? blockedBy("otherAssets:swap.gasless.errors.balanceInsufficient", { token })
    : payable;
}

const withoutContract = ({ hasConfig }: SwapWallet): Verdict =>
  hasConfig ? blockedBy("otherAssets:swap.errors.tokenContractMissing") : waiting;

type BuyFacts = {
  mode: DepositMode;
  relay: RelayFacts;
  /** Whether the swap relay's terms allow a deposit through its forwarder on Tron. */
  tronPair: "loading" | "usable" | "unusable";
  /** The network fee of a deposit that the wallet pays directly, in the coin's base units. */
  fee: bigint | undefined;
  isFeeLoading: boolean;
  /** The wallet's balance of that coin. Undefined if it hasn't been read. */
  coinBalance: bigint | undefined;
};

export function validateBuy(order: SwapOrder, wallet: SwapWallet, facts: BuyFacts): Verdict {
  const { mode, fee } = facts;
  if (mode === "relay") return validateRelay(order, wallet, facts.relay);
  if (!wallet.network) return blockedBy("otherAssets:swap.errors.chainNotSupported");
  if (!wallet.assetId) return blockedBy("otherAssets:swap.errors.tokenNotSupported");
  if (!wallet.payer || !wallet.privateKey || !wallet.wallet) {
    return blockedBy("otherAssets:swap.errors.evmWalletNotConfigured");
  }
  if (mode === "forward" && wallet.network === "tron") {
    if (facts.tronPair === "usable") return payable;
    return facts.tronPair === "loading"
      ? waiting
      : blockedBy("otherAssets:swap.gasless.errors.unavailable", { token: "USDT" });
  }
  if (!wallet.contract) return withoutContract(wallet);
  if (mode === "forward") return payable;
  const { coinBalance: balance } = facts;
  // A failed estimate is retried automatically, so this problem can go away by itself.
  if (fee === undefined) return facts.isFeeLoading ? payable : blockedBy("common:networkUnstable");
  return balance !== undefined && balance < fee
    ? blockedBy("otherAssets:swap.errors.insufficientNativeForGas", {
        symbol: wallet.native?.symbol ?? "",
      })
    : payable;
}
