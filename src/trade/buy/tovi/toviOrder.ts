// KELV orders that are paid in the payment token: when they can be paid, from which balance, and at which rate.
import { addressRegexOf, getNvtRecipientErrorKey } from "@/base/addresses/recipient";
import { bn, ceil, floor, pow10 } from "@/base/amounts/decimal";
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { getConfiguredChainId } from "@/base/config/chainIds";
import { isAddedNetwork, type NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";
import { isPendingChangeShortfall } from "@/chain/payment/shortfall";
import type { NvtSendSummaryParams } from "@/chain/tokens/confirm/tokenPaymentParams";
import { tokenAmount } from "@/chain/tokens/tokenAmount";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { getToviBalanceError } from "@/chain/tokens/toviBalance";
import {
  getToviNvtGasBalanceError,
  getToviPaymentIdentifier,
} from "@/chain/tokens/toviPaymentRules";
import { accountNetworkMode, isDAZAccount } from "@/user/accounts/account";
import { currentAccount } from "@/user/accounts/useUserStore";
import { buyServiceNow } from "../buyClock";
import { isPositive, sortBuyTiers, type BuyQuote } from "../buyTiers";
import { awaitsPayment, dueAmount, type PayOrderDetails } from "../payOrder";
import type { BuyRateTier, PaymentCurrency } from "../purchaseOptions";
import { hasCounted, type ToviBuyPaymentRecord, type ToviOrderKey } from "./useToviBuyPaymentStore";

/**
 * Adds the `buy` kind to the confirm screen's orders by declaration merging.
 * `buildToviPaymentSummary` tags its order with the same word as its `kind`.
 */
declare module "@/chain/payment/confirm/orderPlugin" {
  interface PaymentOrders {
    /** An order at the buy service, as it was when its summary was opened. */
    buy: ToviBuyOrderRef;
  }
}

export type ToviBuyOrderRef = ToviOrderKey & {
  /**
   * The plugin uses this to look the currency up again in the current purchase options, instead of
   * carrying a copy of it along.
   */
  paymentCurrencyId: string;
  /** How much the service had counted when the summary was opened. */
  filledAmountSubUnit: string;
};

type Config = ServerConfig | null | undefined;

/**
 * Both sides have to name this provider: `isToviPaymentCurrency` checks it on the currency, and
 * `buildToviPaymentSummary` on the order.
 */
export const TOVI_PAYMENT_PROVIDER = "norvane_deposit";
/** Matches the codes of KELV's price tiers. */
export const KELV_CODE = /^AS\d+$/;
/**
 * A scale of 10^15 is still below `Number.MAX_SAFE_INTEGER` (about 9.007 × 10^15), so
 * `Number(token.unitScale)` stays exact in the summary. 10^16 would exceed it.
 */
const MAX_TOVI_DECIMALS = 15;
/**
 * Inclusive: a validity of 3600 is accepted, 3601 isn't.
 */
const MAX_VALIDITY_SECONDS = 3600;

export function isToviPaymentCurrency(
  { paymentProvider, symbol, chainId }: PaymentCurrency,
  networkMode: NetworkMode,
  config: Config,
): boolean {
  // Undefined if no chain is configured for this network mode. That has to be ruled out
  // explicitly, or a currency without a chain id would match it.
  const id = getConfiguredChainId(config, networkMode, "norvane");
  const isTovi = paymentProvider === TOVI_PAYMENT_PROVIDER && symbol === "TOVI";
  return isTovi && id !== undefined && chainId === id;
}

/**
 * A type guard: once it returns true, callers may read `currency.id` without another check. The
 * token has to be the configured one, and its scale has to agree with the currency's decimals,
 * since amounts are converted with both. With 6 decimals, for instance, only a scale of 1000000
 * passes.
 */
export const matchesToviPaymentAsset = (
  currency: PaymentCurrency | undefined,
  token: NvtItem | null | undefined,
  identifier: string,
  networkMode: NetworkMode,
  config: Config,
): currency is PaymentCurrency =>
  currency !== undefined &&
  isToviPaymentCurrency(currency, networkMode, config) &&
  identifier !== "" &&
  identifier === getToviPaymentIdentifier(networkMode, config) &&
  token?.identifier === identifier &&
  currency.decimals <= MAX_TOVI_DECIMALS &&
  bn(token.unitScale).eq(pow10(currency.decimals)) &&
  isUnsignedAmount(token.txMaxSpendable);

/** All amounts are in sub-units, except `gasFee`, which is in KELV. */
export function getToviBuyBalanceError(
  gasless: boolean,
  amount: string,
  token: NvtItem | null | undefined,
  kelvSpendable: string | undefined,
  gasFee: string | undefined,
  nvtFee: string | undefined,
): "unavailable" | "insufficient" | "insufficientGas" | "changePending" | undefined {
  // If `gasless`, the fee comes out of the token, and `kelvSpendable` and `gasFee` are ignored.
  // Otherwise the fee is paid in KELV, and `nvtFee` is ignored.
  const error = gasless
    ? getToviNvtGasBalanceError(amount, token?.txMaxSpendable, nvtFee)
    : getToviBalanceError(amount, token, kelvSpendable, gasFee);
  // Only a shortage of the token itself can be explained by pending change. Other errors, and the
  // absence of one, are returned as they are.
  if (error !== "insufficient" || !token) return error;
  // The fee counts towards the required amount only if it's taken from the same token balance: an
  // amount of 900 with a fee of 200 then needs 1100, but with the fee in KELV it needs 900.
  const isPending = isPendingChangeShortfall({
    required: gasless ? bn(amount).plus(bn(nvtFee)) : amount,
    spendable: token.txMaxSpendable,
    available: token.availableBalance,
    total: token.totalBalance,
    pending: token.pendingBalance,
  });
  return isPending ? "changePending" : error;
}

export function isCurrentToviAccount({
  networkMode,
  accountAddress,
}: Pick<ToviOrderKey, "networkMode" | "accountAddress">): boolean {
  // Read at the time of the call, not from a render, so repeating the check after an `await`
  // notices that the user has switched accounts. The network mode is compared as well as the
  // address.
  const account = currentAccount();
  return (
    !!account &&
    isDAZAccount(account) &&
    accountNetworkMode(account) === networkMode &&
    account.shortAddress === accountAddress
  );
}

type ToviPaymentContext = {
  currency: PaymentCurrency | undefined;
  token: NvtItem | null | undefined;
  identifier: string;
  accountAddress: string;
  networkMode: NetworkMode;
  config: Config;
};

const isPseudonymOn = (address: string, networkMode: NetworkMode) =>
  addressRegexOf(networkMode).test(address) && !getNvtRecipientErrorKey(address);

/** Parameters that open the confirm screen. Undefined if the order can't be paid in the token now. */
export function buildToviPaymentSummary(
  order: PayOrderDetails,
  { currency, token, identifier, accountAddress, networkMode, config }: ToviPaymentContext,
  { gasless = false, now = buyServiceNow(networkMode) } = {},
): (NvtSendSummaryParams & { order: { kind: "buy" } & ToviBuyOrderRef }) | undefined {
  // An order without a validity gets 0, which fails the lower limit of 1 below, so it can't be
  // paid.
  const { id, paymentIntentRecipient: recipient = "", validityInSeconds = 0 } = order;
  const amountSubUnit = dueAmount(order, now);
  // `matchesToviPaymentAsset` has to come before `currency.id` is read, because it rules out a
  // missing currency. The order must also belong to the given account: its `recipient` is who
  // receives the KELV, while `paymentIntentRecipient` is who gets the token.
  const isPayable =
    !isAddedNetwork(networkMode) &&
    config?.isNVTEnabled === true &&
    config.isKavoEnabledForDAZ === true &&
    matchesToviPaymentAsset(currency, token, identifier, networkMode, config) &&
    order.paymentProvider === TOVI_PAYMENT_PROVIDER &&
    KELV_CODE.test(order.currencyCode) &&
    order.paymentIntentCryptoCurrencyId === currency.id &&
    order.recipient === accountAddress &&
    isPseudonymOn(accountAddress, networkMode) &&
    isPseudonymOn(recipient, networkMode) &&
    Number.isInteger(validityInSeconds) &&
    validityInSeconds >= 1 &&
    validityInSeconds <= MAX_VALIDITY_SECONDS;
  // The asset check has already failed for a missing token, but it narrows only the type of
  // `currency`, so `token` needs its own test here.
  if (!isPayable || !token || amountSubUnit === undefined) return undefined;
  const unitScale = Number(token.unitScale);
  // A missing filled amount becomes "0". The plugin builds this summary again from a fresh order
  // and compares the two filled amounts, so both have to go through the same default.
  return {
    identifier,
    symbol: currency.symbol,
    unitScale,
    amountDisplay: tokenAmount(amountSubUnit, unitScale).toFixed(),
    amountSubUnit,
    recipient,
    gasless,
    order: {
      kind: "buy",
      id,
      accountAddress,
      networkMode,
      paymentCurrencyId: currency.id,
      filledAmountSubUnit: order.paymentIntentCryptoFilledAmount ?? "0",
    },
  };
}

/**
 * Uses only tiers that can be paid in the token, and only if the paid and the received amount are both within the same
 * tier's limits.
 */
export function getToviBuyQuote(
  source: "pay" | "receive",
  value: string,
  tiers: readonly BuyRateTier[],
  { id, decimals }: PaymentCurrency,
): BuyQuote | undefined {
  if (!isPositive(value)) return undefined;
  const isPaying = source === "pay";
  // The first tier that fits wins, so the result depends on the order that `sortBuyTiers` gives. A
  // tier that doesn't fit is passed over, and the next one is tried.
  for (const tier of sortBuyTiers(tiers)) {
    const range = tier.cryptoPayAmountRanges.find((entry) => entry.paymentCurrencyId === id);
    // A rate that isn't positive has to be skipped before the division below.
    if (!KELV_CODE.test(tier.code) || !range || !isPositive(tier.amountToOneUnit)) continue;
    const rate = bn(tier.amountToOneUnit);
    // Rounded up, so that the payment covers at least the requested amount. For 10 KELV at a rate
    // of 3 with 2 decimals, 3.333… becomes 3.34.
    const paid = isPaying ? bn(value) : bn(ceil(bn(value).div(rate), decimals));
    // After rounding up, this can be more than was asked for: 3.34 × 3 = 10.02 instead of 10.
    const received = paid.times(rate);
    const isWithin = (amount: typeof paid, min: string, max: string) =>
      amount.gte(bn(min)) && amount.lte(bn(max));
    // The paid amount must be a whole number of sub-units: with 2 decimals, a typed 1.234 shifts
    // to 123.4 and is rejected. In "receive" mode the typed value is checked too, since rounding
    // can lift the received amount over a limit: with a minimum of 10.01, 10.02 would pass
    // although the user asked for 10.
    const isInTier =
      paid.shiftedBy(decimals).isInteger() &&
      isWithin(paid, range.minAmount, range.maxAmount) &&
      isWithin(received, tier.minPayAmount, tier.maxPayAmount) &&
      (isPaying || isWithin(bn(value), tier.minPayAmount, tier.maxPayAmount));
    if (isInTier) {
      // Paying 3.34 at a rate of 3 gives 10.02, quoted as 10 whole KELV. In "receive" mode the
      // quote keeps the user's own 10, not the 10.02.
      const receiveAmount = isPaying ? floor(received, 0) : value;
      return { payAmount: paid.toFixed(), receiveAmount, rateTier: tier, currencyCode: tier.code };
    }
  }
  return undefined;
}

/** Whether the service still has to count the payment. */
export const isToviPaymentPending = (
  payment: ToviBuyPaymentRecord | undefined,
  order: PayOrderDetails,
): boolean =>
  payment !== undefined &&
  awaitsPayment(order) &&
  !hasCounted(payment, order.paymentIntentCryptoFilledAmount ?? "0");
