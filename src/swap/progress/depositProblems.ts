// Why an order's deposit can't be paid now, in the order in which the user can do something about it.
import { isEvmAddress } from "@/base/addresses/evmAddress";
import { classifyKelvGasShortfall, GAS_SHORTFALL_TEXT } from "@/chain/payment/shortfall";
import type { TransferGaslessSendPath } from "@/otherassets/relays/transfer/transferPath";
import type { KeyedText, TextKey, TextValues } from "@/i18n/keys";
import type { SwapNvtPayment } from "../payment/useSwapNvtPayment";
import type { SwapOrder } from "../relay/order";
import type { DepositMode } from "./depositMode";
import type { SwapWallet } from "./useSwapWallet";

/** - waiting: something has to be known first; `problem` may say what */
export type Verdict = { mayPay: boolean; problem?: KeyedText };

const fine: Verdict = { mayPay: true };
const waiting: Verdict = { mayPay: false };
const because = (key: TextKey, values?: TextValues): Verdict => ({
  mayPay: false,
  problem: { key, values },
});

type KelvFigures = { spendable: string; total?: string } | undefined;

type SellFacts = {
  isLegacy: boolean;
  payment: SwapNvtPayment;
  /** Of the account; nothing until the node has told. */
  kelv: KelvFigures;
  /** The network fee, in KELV's sub-units. */
  kelvFee: string;
};

export function judgeSell({ isLegacy, payment, kelv, kelvFee }: SellFacts): Verdict {
  if (isLegacy) return because("otherAssets:swap.errors.legacyNotSupported");
  if (payment.isTokenLoading) return waiting;
  if (payment.hasTokenFailed) return because("common:networkUnstable");
  if (!payment.token) return because("otherAssets:swap.errors.dolvNotConfigured");
  if (payment.depositUnsupported) return because("otherAssets:swap.nvtGas.errors.unavailable");
  if (payment.hasKelvFailed) return because("common:networkUnstable");
  if (!payment.ready) return because("common:loading");
  if (payment.unavailable) return because("otherAssets:swap.nvtGas.errors.unavailable");
  if (payment.balanceInsufficient) return because("otherAssets:swap.nvtGas.errors.insufficient");
  if (payment.gasless || !kelv) return fine;
  const shortfall = classifyKelvGasShortfall({ ...kelv, required: kelvFee });
  return shortfall ? because(GAS_SHORTFALL_TEXT[shortfall]) : fine;
}

type RelayFacts = {
  isLoading: boolean;
  /** The relay's entry for the stablecoin, and the swap relay's. */
  hasAsset: boolean;
  isSameAsset: boolean;
  hasFeeChanged: boolean;
  /** Another transfer of the wallet has to end first. */
  isOtherPending: boolean;
  path: TransferGaslessSendPath | undefined;
  /** All in base units; nothing where it isn't known. */
  amount: bigint | undefined;
  fee: bigint | undefined;
  balance: bigint | undefined;
};

function judgeRelay(order: SwapOrder, wallet: SwapWallet, facts: RelayFacts): Verdict {
  const token = order.token.toUpperCase();
  const native = wallet.native?.symbol ?? "";
  if (!wallet.network || wallet.network === "tron") {
    return because("otherAssets:swap.errors.chainNotSupported");
  }
  if (!wallet.payer || !wallet.privateKey) {
    return because("otherAssets:swap.errors.evmWalletNotConfigured");
  }
  if (!isEvmAddress(order.deposit_address ?? "")) {
    return because("otherAssets:swap.transferGasless.invalidDepositAddress");
  }
  if (facts.isLoading) return waiting;
  const unavailable = because("otherAssets:send.transferGaslessEligibilityUnavailable", { token });
  if (!facts.hasAsset) return unavailable;
  if (!wallet.contract) return withoutContract(wallet);
  if (!facts.isSameAsset)
    return because("otherAssets:send.transferGaslessAssetMismatch", { token });
  if (facts.hasFeeChanged) {
    return because("otherAssets:swap.gasless.errors.feeChanged", { token });
  }
  if (facts.isOtherPending) return because("otherAssets:send.previousTransferPendingHint");
  if (facts.path === "needs_onchain_approve") {
    return because("otherAssets:send.needsOnchainApprove", { token, native });
  }
  if (!facts.path) return unavailable;
  const { amount, fee, balance } = facts;
  const isShort =
    amount !== undefined && fee !== undefined && balance !== undefined && amount + fee > balance;
  return isShort ? because("otherAssets:swap.gasless.errors.balanceInsufficient", { token }) : fine;
}

const withoutContract = ({ hasConfig }: SwapWallet): Verdict =>
  hasConfig ? because("otherAssets:swap.errors.tokenContractMissing") : waiting;

type BuyFacts = {
  mode: DepositMode;
  relay: RelayFacts;
  /** Of the swap relay's pair for a deposit through Tron's forwarder. */
  tronPair: "loading" | "usable" | "unusable";
  /** Of a deposit from the wallet's own pocket, in the coin's base units. */
  fee: bigint | undefined;
  isFeeLoading: boolean;
  /** Of that coin; nothing where nobody has looked. */
  coinBalance: bigint | undefined;
};

export function judgeBuy(order: SwapOrder, wallet: SwapWallet, facts: BuyFacts): Verdict {
  const { mode, fee } = facts;
  if (mode === "relay") return judgeRelay(order, wallet, facts.relay);
  if (!wallet.network) return because("otherAssets:swap.errors.chainNotSupported");
  if (!wallet.assetId) return because("otherAssets:swap.errors.tokenNotSupported");
  if (!wallet.payer || !wallet.privateKey || !wallet.wallet) {
    return because("otherAssets:swap.errors.evmWalletNotConfigured");
  }
  if (mode === "forward" && wallet.network === "tron") {
    if (facts.tronPair === "usable") return fine;
    return facts.tronPair === "loading"
      ? waiting
      : because("otherAssets:swap.gasless.errors.unavailable", { token: "USDT" });
  }
  if (!wallet.contract) return withoutContract(wallet);
  if (mode === "forward") return fine;
  const { coinBalance: balance } = facts;
  // It is asked for again by itself.
  if (fee === undefined) return facts.isFeeLoading ? fine : because("common:networkUnstable");
  return balance !== undefined && balance < fee
    ? because("otherAssets:swap.errors.insufficientNativeForGas", {
        symbol: wallet.native?.symbol ?? "",
      })
    : fine;
}
