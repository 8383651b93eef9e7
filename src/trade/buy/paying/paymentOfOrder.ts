// Finds the screen that pays an order, and chooses how the network fee is paid. Nothing is signed or sent here.
import { isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { isEvmAddress, withEvmChecksum } from "@/base/addresses/evmAddress";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { NvtSendSummaryParams } from "@/chain/tokens/confirm/tokenPaymentParams";
import { getToviGasFee } from "@/chain/tokens/toviBalance";
import { getToviPaymentIdentifier } from "@/chain/tokens/toviPaymentRules";
import type { useToviPayment } from "@/chain/tokens/useToviPayment";
import type { KeyedText, TextKey } from "@/i18n/keys";
import { isOtherAssetsAccountOnNetwork } from "@/otherassets/assets/paymentMatch";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { scaleTokenAmountRaw } from "@/otherassets/relays/transfer/transferPath";
import type { OtherAssetsSendSummaryParams } from "@/otherassets/send/sendSummaryParams";
import type { SwapOwner } from "@/swap/form/createOrder";
import { getSwapNvtGasFee, isDefaultToviNvtGasless } from "@/swap/payment/tokenPaymentRules";
import { isTokenFeeAccount } from "@/swap/payment/useSwapNvtGas";
import { networkToSwapChain, swapChainNativeSymbol } from "@/swap/relay/swapChains";
import { currentAccount } from "@/user/accounts/useUserStore";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import { getOtherAssetsNetworkAddress } from "@/user/otherAssets/walletSet";
import type { PayOrderDetails } from "../payOrder";
import type { PaymentCurrency } from "../purchaseOptions";
import {
  buildToviPaymentSummary,
  getToviBuyBalanceError,
  TOVI_PAYMENT_PROVIDER,
} from "../tovi/toviOrder";
import { toviPaymentKey, useToviBuyPaymentStore } from "../tovi/useToviBuyPaymentStore";
import { isBeingPaid } from "./beingPaid";
import { payableOrder } from "./payableOrder";
import { chooseNetworkFee, type FeeProblem } from "./tokenFee";

export type PaymentScreen =
  | { route: "nvtSendSummary"; params: NvtSendSummaryParams }
  | { route: "otherAssetsSendSummary"; params: OtherAssetsSendSummaryParams };

/**
 * "changed": the order can't be paid now, or not in this currency. "notCovered": the current balance doesn't cover the
 * amount and the fee, or isn't known.
 */
type PaymentProblem = "changed" | "notCovered" | FeeProblem;

/** `text` explains the problem to the user. */
export type PaymentHindrance = { problem: PaymentProblem; text: KeyedText };

/**
 * The two halves share no field, so a caller can tell them apart by checking for `route` or
 * `problem`.
 */
type Result = PaymentScreen | PaymentHindrance;

/**
 * Both problems show the same text, so only `problem` tells a caller which one occurred. Fee
 * problems get their own texts from `FEE_TEXTS`.
 */
export const hindrance = (problem: "changed" | "notCovered"): PaymentHindrance => ({
  problem,
  text: { key: "trade:detail.paymentChanged" },
});

/**
 * With `satisfies`, a new `FeeProblem` without a text fails to compile, and the keys keep their
 * literal types.
 */
const FEE_TEXTS = {
  needsOnchainApprove: "otherAssets:send.needsOnchainApprove",
  eligibilityUnavailable: "otherAssets:send.transferGaslessEligibilityUnavailable",
} satisfies Record<FeeProblem, TextKey>;

type PaymentParams = {
  payer: SwapOwner;
  /** The order's payment currency. */
  currency: PaymentCurrency;
  /** From `useToviPayment`. Used to refetch the payer's balances. */
  tovi: Pick<ReturnType<typeof useToviPayment>, "nvtQuery" | "kelvQuery">;
  /**
   * Whether the user wants to pay the network fee in the token. If undefined, the token is only used if the wallet has
   * too little of the chain's coin. For orders paid in the payment token, the choice is in `useToviBuyPaymentStore`
   * instead.
   */
  feeInToken?: boolean;
};

/**
 * Settles how the fee is paid before it builds the summary, because both the summary and the
 * balance check depend on `gasless`. A changed order is reported ahead of a balance that is too
 * low.
 */
async function toviPaymentOf(
  order: PayOrderDetails,
  { payer, currency, tovi }: PaymentParams,
): Promise<Result> {
  const { networkMode, accountAddress } = payer;
  // A failed refetch may still carry the data of an earlier one. That's why `isError` is checked
  // before `data` is used below: an outdated balance must count as unknown, not as current.
  const [token, kelv] = await Promise.all([tovi.nvtQuery.refetch(), tovi.kelvQuery.refetch()]);
  // The saved fee choice is read from this store below. Without the wait, a choice that hasn't
  // been loaded yet would look like no choice, and the default would replace it.
  await useToviBuyPaymentStore.persist.whenLoaded();
  const { serverConfig: config, context } = useServerConfigStore.getState();
  const identifier = getToviPaymentIdentifier(networkMode, config);
  const kelvSpendable = kelv.isError ? undefined : kelv.data?.txMaxSpendable;

  // All three conditions must hold for the fee to be payable in the token. A missing `context`
  // doesn't rule it out, but a context for another network mode does.
  const isSponsored =
    isTokenFeeAccount(currentAccount()) &&
    isDAZPseudonymCTAddress(order.paymentIntentRecipient ?? "") &&
    (!context || context.networkMode === networkMode);
  // Undefined switches `gasless` off below, even if the user's saved choice is true.
  const tokenFee = isSponsored ? getSwapNvtGasFee(config, networkMode, identifier) : undefined;
  const chosen =
    useToviBuyPaymentStore.getState().gaslessChoices[toviPaymentKey({ ...payer, id: order.id })];
  // `??` keeps an explicit false. If the user chose false and the default is true, the result is
  // false; the default only counts while `chosen` is undefined.
  const gasless =
    tokenFee !== undefined &&
    (chosen ?? isDefaultToviNvtGasless(config, networkMode, identifier, true, kelvSpendable));

  const item = token.isError ? undefined : token.data;
  const summary = buildToviPaymentSummary(
    order,
    { currency, token: item, identifier, accountAddress, networkMode, config },
    { gasless },
  );
  // Checked after the refetches, so that a payment started during the wait is still noticed. It's
  // skipped if there is no summary, as the answer is "changed" either way.
  if (!summary || (await isBeingPaid(order, payer))) return hindrance("changed");
  // Uses the summary's own amount, so the balance is checked against exactly what the screen will
  // ask for.
  const shortfall = getToviBuyBalanceError(
    gasless,
    summary.amountSubUnit,
    item,
    kelvSpendable,
    getToviGasFee(config),
    tokenFee,
  );
  return shortfall ? hindrance("notCovered") : { route: "nvtSendSummary", params: summary };
}

async function otherAssetsPaymentOf(
  order: PayOrderDetails,
  { payer, currency, feeInToken }: PaymentParams,
): Promise<Result> {
  const { networkMode, accountName } = payer;
  // The ID comparison in `payableOrder` can't fail here, since the order's own ID is passed. The
  // currency, recipient and time left are still checked. `now` is left out, so the clock is read
  // after the wait for `isBeingPaid`.
  const payable = payableOrder(order, {
    orderId: order.id,
    currency,
    networkMode,
    config: useServerConfigStore.getState().serverConfig,
    isBeingPaid: await isBeingPaid(order, payer),
  });
  const account = otherAssetsAccountOf(accountName);
  if (!payable || !isOtherAssetsAccountOnNetwork(account, networkMode)) {
    return hindrance("changed");
  }
  const { network, asset: assetId, recipient } = payable;
  const { decimals: ordered, symbol } = currency;
  // The wallet's decimals for this asset can differ from the order's. An order amount of 1500000
  // with 6 decimals is 1.5 tokens; for a wallet asset with 18 decimals, the fee choice must get
  // 1500000000000000000.
  const decimals = account.networks[network]?.assets[assetId]?.decimals ?? ordered;
  // Only EVM addresses are rewritten. Tron addresses are case-sensitive and must stay as they are.
  const address = isEvmAddress(recipient) ? withEvmChecksum(recipient) : recipient;
  const fee = await chooseNetworkFee(
    {
      networkMode,
      accountName,
      network,
      symbol,
      from: getOtherAssetsNetworkAddress(account, network, networkMode) ?? "",
      to: address,
      amount: scaleTokenAmountRaw(BigInt(payable.amount), ordered, decimals),
    },
    feeInToken,
  );
  // `fee` is either a problem or the fee fields of the summary, so it can be spread into `params`
  // once this case is excluded.
  if ("problem" in fee) {
    const native = swapChainNativeSymbol(networkToSwapChain(network));
    const { problem } = fee;
    return { problem, text: { key: FEE_TEXTS[problem], values: { token: symbol, native } } };
  }
  // `amount` is converted with the order's decimals, because `payable.amount` is counted in them,
  // while `decimals` is the wallet's. Mixing them up would turn 1500000 from 1.5 into
  // 0.0000000000015.
  const params = {
    network,
    assetId,
    assetSymbol: symbol,
    address,
    amount: fromBaseUnits(payable.amount, ordered),
    decimals,
    buyOrderId: String(order.id),
    ...fee,
  };
  return { route: "otherAssetsSendSummary", params };
}

/** Pass the order as the service has just reported it. Its ID isn't checked here. */
export const paymentOfOrder = (order: PayOrderDetails, params: PaymentParams): Promise<Result> =>
  order.paymentProvider === TOVI_PAYMENT_PROVIDER
    ? toviPaymentOf(order, params)
    : otherAssetsPaymentOf(order, params);
