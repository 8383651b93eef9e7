// The swap form's messages, and which of them to show.
import { BITCOIN_DUST_LIMIT_SAT } from "@/base/addresses/bitcoinAddress";
import { ZCASH_DUST_ZATS } from "@/base/addresses/zcashAddress";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { formatChangePendingAmount, GAS_SHORTFALL_TEXT } from "@/chain/payment/shortfall";
import type { KeyedText, TextKey } from "@/i18n/keys";
import {
  CREATE_ALREADY_EXISTS_CODE,
  SWAP_MAINTENANCE_CODE,
  swapSubmitErrorKey,
} from "@/swap/form/submitErrors";
import {
  SWAP_TRANSFER_GASLESS_IN_FLIGHT_CODE,
  SWAP_TRANSFER_GASLESS_NEEDS_ONCHAIN_APPROVE_CODE,
  SWAP_TRANSFER_GASLESS_UNAVAILABLE_CODE,
  SWAP_USDT_GAS_FEE_REFRESH_FAILED_CODE,
  SWAP_USDT_GAS_FEE_REFRESHED_CODE,
} from "@/swap/gasless/gasPayment";
import { thorchainErrorI18nKey } from "@/swap/thorchain/relay/thorchainErrors";
import { isThorchainQuoteRangeError } from "./priceImpact";
import type { FieldError, GasError, SwapFormState } from "./swapFormState";

/**
 * The amount can't be quoted at all. Until the user changes it, no other problem with the amount, the pair, or the
 * network fee is shown.
 */
export const hasRangeError = ({ isThorchain, quoteError }: SwapFormState): boolean =>
  isThorchain && isThorchainQuoteRangeError(quoteError);

const COIN_DIGITS = 8;
/**
 * Shifts base units by eight places: 1,000 becomes 0.00001 before it's formatted. Only fits coins
 * with eight decimals, which is why just the Bitcoin and Zcash limits go through it.
 */
const inCoins = (raw: bigint) =>
  amountFormatted(bn(raw).shiftedBy(-COIN_DIGITS), COIN_DIGITS, "floor");

/**
 * The record type demands an entry for each `FieldError`, so a new error without a message doesn't
 * compile. The entries are functions because their values come from the form at the time of the
 * call.
 */
const BY_FIELD: Record<FieldError, (form: SwapFormState) => KeyedText | undefined> = {
  // Gives undefined when there's no `spendWaitNvt`. `fieldProblemOf` then goes on to the pair and
  // the network fee.
  changePending: ({ spendWaitNvt: nvt }) =>
    nvt && {
      key: "wallet:send.changePending",
      values: {
        symbol: nvt.symbol,
        amount: formatChangePendingAmount(nvt.txMaxSpendable, nvt.unitScale),
      },
    },
  balanceUnread: () => ({ key: "wallet:paymentSend.balanceUnavailable" }),
  insufficient: ({ fromSymbol: symbol }) => ({
    key: "trade:form.errors.insufficient",
    values: { symbol },
  }),
  gaslessInsufficient: () => ({ key: "common:amountPlusGasExceedsBalance" }),
  // The default covers a limit that isn't known, so that the message gets an empty amount and not
  // an undefined one.
  belowMin: ({ minAmountDisplay: amount = "", fromSymbol: symbol }) => ({
    key: "trade:form.errors.belowMin",
    values: { amount, symbol },
  }),
  aboveMax: ({ maxAmountDisplay: amount = "", fromSymbol: symbol }) => ({
    key: "trade:form.errors.aboveMax",
    values: { amount, symbol },
  }),
  belowFee: () => ({ key: "trade:form.errors.amountBelowSwapFee" }),
};

/** Bitcoin and Zcash have separate messages. */
const ofCoin =
  (zcash: KeyedText, bitcoin: KeyedText) =>
  ({ nativeSymbol }: SwapFormState) =>
    nativeSymbol === "ZEC" ? zcash : bitcoin;

/**
 * Complete like `BY_FIELD`, but an entry may be undefined. That has to be written out, so leaving
 * a message to another function is a visible choice. The dust amounts are formatted once, when the
 * module loads.
 */
const BY_GAS: Record<GasError, ((form: SwapFormState) => KeyedText) | undefined> = {
  uneconomical: ofCoin(
    { key: "otherAssets:send.zcashUneconomicalOnly" },
    { key: "otherAssets:send.bitcoinUneconomicalOnly" },
  ),
  awaitingConfirmation: ofCoin(
    { key: "otherAssets:send.zcashAwaitingConfirmation" },
    { key: "otherAssets:send.bitcoinAwaitingConfirmation" },
  ),
  tooManyInputs: () => ({ key: "otherAssets:send.bitcoinTooManyInputs" }),
  belowDust: ofCoin(
    {
      key: "otherAssets:send.zcashAmountBelowDust",
      values: { amount: inCoins(ZCASH_DUST_ZATS) },
    },
    {
      key: "otherAssets:send.bitcoinAmountBelowDust",
      values: { amount: inCoins(BITCOIN_DUST_LIMIT_SAT.p2wsh) },
    },
  ),
  senderBelowRent: ({ solanaRentDisplay: amount = "" }) => ({
    key: "otherAssets:send.solanaSenderRentMinimum",
    values: { amount },
  }),
  feeRateTooHigh: () => ({ key: "otherAssets:send.bitcoinFeeRateTooHigh" }),
  feeUnavailable: ({ nativeSymbol: token }) => ({
    key: "trade:form.errors.gasFeeRefreshFailed",
    values: { token },
  }),
  // The message with the fee and the maximum needs both texts, and is only used for Thorchain
  // swaps. If either is missing, the general message names just the native coin.
  nativeGas: ({ isThorchain, gasFeeText, maxAmountDisplay, fromSymbol, nativeSymbol }) =>
    isThorchain && gasFeeText && maxAmountDisplay
      ? {
          key: "trade:form.errors.nativeGasMax",
          values: { fee: gasFeeText, max: maxAmountDisplay, symbol: fromSymbol },
        }
      : {
          key: "otherAssets:swap.errors.insufficientNativeForGas",
          values: { symbol: nativeSymbol },
        },
  // Shown in a separate notice: see `kelvGasTextOf`.
  kelvGasLocked: undefined,
  kelvGasInsufficient: undefined,
};

/**
 * The source is checked first because stablecoin pairs have no `available` field. Without a
 * selected pair, this is false.
 */
const isUnavailable = ({ selectedPair: pair }: SwapFormState) =>
  pair?.source === "thorchain" && !pair.available;

/** What's wrong with the amount, the pair, or the network fee. */
export function fieldProblemOf(form: SwapFormState): KeyedText | undefined {
  // The first problem found wins: the amount, then the pair, then the network fee. With `belowMin`
  // on an unavailable pair, for example, only the minimum is shown. The optional call at the end
  // skips the gas errors that have no entry in `BY_GAS`.
  const { fieldError, gasError } = form;
  if (hasRangeError(form)) return undefined;
  return (
    (fieldError && BY_FIELD[fieldError](form)) ??
    (isUnavailable(form) ? { key: "trade:form.errors.pairUnavailable" } : undefined) ??
    (gasError && BY_GAS[gasError]?.(form))
  );
}

/** Why the user can't pay the network fee on the main chain. */
export function kelvGasTextOf(form: SwapFormState): TextKey | undefined {
  // Independent of `fieldProblemOf`, so this notice can appear together with a message about the
  // amount or the pair.
  if (hasRangeError(form)) return undefined;
  if (form.gasError === "kelvGasLocked") return GAS_SHORTFALL_TEXT.locked;
  return form.gasError === "kelvGasInsufficient" ? GAS_SHORTFALL_TEXT.insufficient : undefined;
}

/**
 * Partial, because the relay can send codes that aren't listed. A lookup has to allow for
 * undefined.
 */
const BY_SUBMIT: Partial<Record<string, TextKey>> = {
  [SWAP_USDT_GAS_FEE_REFRESHED_CODE]: "trade:form.errors.gasFeeChanged",
  [SWAP_USDT_GAS_FEE_REFRESH_FAILED_CODE]: "trade:form.errors.gasFeeRefreshFailed",
  [SWAP_TRANSFER_GASLESS_NEEDS_ONCHAIN_APPROVE_CODE]: "otherAssets:send.needsOnchainApprove",
  [SWAP_TRANSFER_GASLESS_UNAVAILABLE_CODE]:
    "otherAssets:send.transferGaslessEligibilityUnavailable",
  [SWAP_TRANSFER_GASLESS_IN_FLIGHT_CODE]: "otherAssets:send.previousTransferPendingHint",
};

/**
 * Why placing the order failed. For stablecoin swaps, the relay's own messages are shown unchanged. Maintenance has a
 * separate prompt.
 */
function submitProblemOf(form: SwapFormState): KeyedText | string | undefined {
  // For Thorchain, every code except "already exists" is translated by `thorchainErrorI18nKey`.
  // That one code takes the same path as the stablecoin errors below.
  const { submitError: code, submitErrorIsGasless: isGasless } = form;
  if (code === undefined || code === SWAP_MAINTENANCE_CODE) return undefined;
  const { gaslessTokenSymbol: token, nativeSymbol } = form;
  // Shared by whichever key is picked below, so the native symbol is included under two names.
  const values = { token, nativeSymbol, native: nativeSymbol };
  if (form.isThorchain && code !== CREATE_ALREADY_EXISTS_CODE) {
    return { key: thorchainErrorI18nKey(code) };
  }
  // The code can be any text. A plain lookup of "constructor" would find the function that objects
  // inherit, and `hasOwn` rules that out. Gasless errors skip this table and depend on
  // `swapSubmitErrorKey` alone.
  const own = isGasless || !Object.hasOwn(BY_SUBMIT, code) ? undefined : BY_SUBMIT[code];
  // The table above takes precedence. If neither source has a key, the code itself is returned as
  // the text to show.
  const key = own ?? swapSubmitErrorKey({ isGasless, value: code });
  return key ? { key, values } : code;
}

/** Shown at the end of the form. An amount that can't be quoted has its message next to the amount instead. */
export function lastProblemOf(form: SwapFormState): KeyedText | string | undefined {
  // A failed submission outranks a failed quote. The quote's error is only considered for
  // Thorchain swaps.
  const submit = submitProblemOf(form);
  if (submit || !form.isThorchain || !form.quoteError) return submit;
  // With a problem already shown next to the amount, a quote error at the end would be a second
  // message for the same input.
  if (hasRangeError(form) || fieldProblemOf(form)) return undefined;
  return { key: thorchainErrorI18nKey(form.quoteError) };
}

const PLACEHOLDER = "—";

/**
 * The result is a key with values where the text needs translating, and a finished string
 * otherwise. With a fee of "0.5" of type `percent` and an absolute amount of "1.2", it's
 * `percentFeeValue` with both numbers. Without the absolute amount, it's `percentFeeOnly` with
 * "0.5".
 */
export function relayFeeOf(form: SwapFormState): KeyedText | string {
  const { displayedFee: fee, fromSymbol: symbol, percentFeeAbsolute: amount } = form;
  // Stablecoin buys return here, before the fee is read. The lines below therefore serve
  // stablecoin sells and both directions of Thorchain swaps.
  if (!form.isThorchain && form.direction === "buy_nvt") return `- ${symbol}`;
  if (!fee) return PLACEHOLDER;
  // A fee of "2" that isn't a percentage stays "2" for Thorchain, while a stablecoin sell adds the
  // symbol of the token being sold.
  if (form.feeType !== "percent") return form.isThorchain ? fee : `${fee} ${symbol}`;
  return amount
    ? { key: "trade:form.percentFeeValue", values: { amount, symbol, percent: fee } }
    : { key: "trade:form.percentFeeOnly", values: { percent: fee } };
}
