// How the network fee of a buy order's deposit is paid: in the chain's native coin, or in the stablecoin itself,
// through the transfer relay or through the swap relay's own forwarder.
import { BigNumber } from "bignumber.js";
import { isEvmAddress, isSameAddress } from "@/base/addresses/evmAddress";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { isDOLVIdentifier } from "@/base/config/dolv";
import type { TransferGaslessSendPath } from "@/otherassets/relays/transfer/transferPath";
import type {
  TransferGaslessAsset,
  TransferGaslessEligibility,
} from "@/otherassets/relays/transfer/transferRecords";
import type { SwapDirection } from "../relay/order";
import type { SwapChain } from "../relay/swapChains";
import { isSwapGaslessGasPaymentMethod } from "../relay/gaslessDetail";
import { swapGaslessMethodForToken } from "./payload";

export const SWAP_TRANSFER_GASLESS_METHOD = "gasless_v2";
/**
 * Both the type below and the runtime filter in normalizeSwapGasPaymentMethods come from this
 * list, so a method added here is accepted in both places at once.
 */
const METHODS = ["native", SWAP_TRANSFER_GASLESS_METHOD, "usdt", "usdc"] as const;
export type SwapGasPaymentMethod = (typeof METHODS)[number];

export const SWAP_TRANSFER_GASLESS_NEEDS_ONCHAIN_APPROVE_CODE =
  "SWAP_TRANSFER_GASLESS_NEEDS_ONCHAIN_APPROVE";
export const SWAP_TRANSFER_GASLESS_UNAVAILABLE_CODE = "SWAP_TRANSFER_GASLESS_UNAVAILABLE";
export const SWAP_TRANSFER_GASLESS_IN_FLIGHT_CODE = "SWAP_TRANSFER_GASLESS_IN_FLIGHT";
export const SWAP_USDT_GAS_FEE_REFRESHED_CODE = "SWAP_USDT_GAS_FEE_REFRESHED";
export const SWAP_USDT_GAS_FEE_REFRESH_FAILED_CODE = "SWAP_USDT_GAS_FEE_REFRESH_FAILED";

/** A stablecoin that the swap relay offers on one chain. */
export type SwapPairOption = {
  chain: SwapChain;
  token: string;
  decimals: number;
  /** The token's contract address. */
  address: string;
  /**
   * Whether a fee can be paid in the stablecoin depends on this list containing the token's own
   * method, and the transfer relay needs "gasless_v2" in it.
   */
  gasPaymentMethods: readonly SwapGasPaymentMethod[];
  /** "flat", with the value in base units, or "percent", with the value in hundredths of a percent. */
  gaslessFeeType?: string;
  /**
   * Compared strictly when looking for changed terms, so the string "30" and the number 30 count
   * as different values.
   */
  gaslessFeeValue?: string | number;
};

type Pair = SwapPairOption | undefined;

/**
 * Takes unvalidated input. Anything but an array gives an empty list, and duplicates and unknown
 * entries are dropped in order: ["usdt", "usdt", "card"] becomes ["usdt"].
 */
export const normalizeSwapGasPaymentMethods = (value: unknown): SwapGasPaymentMethod[] =>
  Array.isArray(value)
    ? [...new Set(value)].filter((method): method is SwapGasPaymentMethod =>
        METHODS.includes(method as SwapGasPaymentMethod),
      )
    : [];

type Swap = {
  direction: SwapDirection;
  nvtIdentifier: string | undefined;
  pair: Pick<SwapPairOption, "chain" | "token"> | undefined;
};

const isBuyOfDolv = ({ direction, nvtIdentifier }: Swap) =>
  direction === "buy_nvt" && isDOLVIdentifier(nvtIdentifier);

/**
 * Looks only at the direction, the asset, the chain and the token. Whether the relay currently
 * offers the method for the pair is checked separately, in isUsdtGasEligible.
 */
export const isUsdtGasApplicable = (swap: Swap): boolean =>
  isBuyOfDolv(swap) &&
  (swap.pair?.chain === "bsc" || swap.pair?.chain === "ethereum") &&
  swapGaslessMethodForToken(swap.pair.token) !== undefined;

/**
 * A token without a method of its own gives undefined here, which equals no entry in the list, so
 * the result is false.
 */
const offersOwnMethod = ({ token, gasPaymentMethods }: SwapPairOption): boolean =>
  gasPaymentMethods.some((method) => method === swapGaslessMethodForToken(token));

/**
 * The non-null assertion holds because isUsdtGasApplicable is already false without a pair, so the
 * order of the two checks matters.
 */
export const isUsdtGasEligible = (swap: Swap & { pair: Pair }): boolean =>
  isUsdtGasApplicable(swap) && offersOwnMethod(swap.pair!);

/**
 * Unlike isUsdtGasEligible, this doesn't consult the pair's advertised payment methods.
 */
export const isTronUsdtGasApplicable = (swap: Swap): boolean =>
  isBuyOfDolv(swap) && swap.pair?.chain === "tron" && swap.pair.token.toLowerCase() === "usdt";

/**
 * An alias, not a copy: changing the conditions for the stablecoin fee also changes them for the
 * transfer relay.
 */
export const isSwapTransferGaslessApplicable = isUsdtGasApplicable;

export const pairAdvertisesTransferGasless = (pair: Pair): boolean =>
  pair?.gasPaymentMethods.includes(SWAP_TRANSFER_GASLESS_METHOD) ?? false;

type Contract = { decimals?: number; address?: string };

/**
 * Two missing contracts don't match, and neither do two missing addresses, since the first must be
 * a valid EVM address before they are compared.
 */
export const transferAssetMatchesSwapPair = (
  first: Contract | undefined,
  second: Contract | undefined,
): boolean =>
  first !== undefined &&
  second !== undefined &&
  first.decimals === second.decimals &&
  isEvmAddress(first.address ?? "") &&
  isSameAddress(first.address, second.address);

/**
 * Only the presence of the eligibility record is checked here, not what it says.
 */
export const isSwapTransferGaslessEligible = ({
  pair,
  transferAsset,
  eligibility,
}: {
  pair: Pair;
  transferAsset: TransferGaslessAsset | undefined;
  eligibility: TransferGaslessEligibility | undefined;
}): boolean =>
  pairAdvertisesTransferGasless(pair) &&
  transferAssetMatchesSwapPair(pair, transferAsset) &&
  eligibility !== undefined;

/**
 * A missing asset on either side counts as a change, because it can't match. The fee terms are
 * only compared once both assets are known to be the same contract.
 */
export const hasSwapTransferGaslessFeeChanged = (
  before: TransferGaslessAsset | undefined,
  after: TransferGaslessAsset | undefined,
): boolean =>
  !transferAssetMatchesSwapPair(before, after) ||
  before?.gasless_fee_type !== after?.gasless_fee_type ||
  before?.gasless_fee_value !== after?.gasless_fee_value;

/** Why the deposit can't go through the transfer relay now. Undefined if it can. */
export function resolveSwapTransferGaslessSubmitBlock({
  path,
  jobInFlight,
}: {
  path: TransferGaslessSendPath | undefined;
  jobInFlight: boolean;
}) {
  // Checked before the path, so a job in flight is reported even when the path is unknown or would
  // need an approval.
  if (jobInFlight) return SWAP_TRANSFER_GASLESS_IN_FLIGHT_CODE;
  if (path === "needs_onchain_approve") return SWAP_TRANSFER_GASLESS_NEEDS_ONCHAIN_APPROVE_CODE;
  return path ? undefined : SWAP_TRANSFER_GASLESS_UNAVAILABLE_CODE;
}

export const resolveSwapGasPaymentMethod = (
  method: SwapGasPaymentMethod | undefined,
  eligible: boolean,
): "usdt" | "usdc" | undefined =>
  eligible && isSwapGaslessGasPaymentMethod(method) ? method : undefined;

/** In base units. Undefined if the fee can't be calculated. */
export function resolveSwapUsdtGasFeeRaw(pair: Pair, amount?: bigint): bigint | undefined {
  // Written as a negation so that NaN is refused too, which a plain "less than zero" test would
  // let through.
  if (!pair || !(pair.decimals >= 0)) return undefined;
  const value = bn(pair.gaslessFeeValue);
  if (!value.isInteger() || value.lt(0)) return undefined;
  // toFixed writes out every digit. BigInt can't parse the exponent notation that toString uses
  // for very large values.
  if (pair.gaslessFeeType === "flat") return BigInt(value.toFixed());
  if (pair.gaslessFeeType !== "percent" || amount === undefined) return undefined;
  // Rounds up, so a fraction of a base unit is charged as a whole one. With an amount of 1000001
  // and a value of 30, the product 30000030 shifts to 3000.003 and the fee is 3001.
  const fee = bn(amount).times(value).shiftedBy(-4).integerValue(BigNumber.ROUND_CEIL);
  return BigInt(fee.toFixed());
}

export function formatSwapUsdtGasFee(pair: Pair, amount?: bigint): string | undefined {
  const fee = resolveSwapUsdtGasFeeRaw(pair, amount);
  if (!pair || fee === undefined) return undefined;
  const { decimals, token } = pair;
  // Turns base units into whole tokens before formatting: a fee of 3001 with 6 decimals is
  // 0.003001.
  const text = amountFormatted(bn(fee).shiftedBy(-decimals), decimals, "floor");
  return `${text} ${token.toUpperCase()}`;
}

/**
 * False also when the balance, amount or fee isn't known yet, so it doesn't prove that the balance
 * is enough. The fee comes out of the same balance as the deposit: 1000000 plus 3001 is too much
 * for 1003000, but exactly fits 1003001.
 */
export const isSwapUsdtBalanceInsufficient = (
  method: SwapGasPaymentMethod | undefined,
  balance: bigint | undefined,
  amount: bigint | undefined,
  fee: bigint | undefined,
): boolean =>
  isSwapGaslessGasPaymentMethod(method) &&
  balance !== undefined &&
  amount !== undefined &&
  fee !== undefined &&
  amount + fee > balance;

/** Without enough of the chain's native coin, the fee can only be paid in the stablecoin. */
export const shouldForceUsdtGas = (
  eligible: boolean,
  nativeBalance: bigint | undefined,
  nativeFee: bigint | undefined,
): boolean =>
  eligible &&
  nativeBalance !== undefined &&
  (nativeBalance === 0n || (nativeFee !== undefined && nativeBalance < nativeFee));

/**
 * Also true if either pair is missing, or if the new one no longer offers its token's own method,
 * even when the fee terms are the same.
 */
export const hasSwapUsdtGasConfigChanged = (before: Pair, after: Pair): boolean =>
  !before ||
  !after ||
  !offersOwnMethod(after) ||
  before.decimals !== after.decimals ||
  before.gaslessFeeType !== after.gaslessFeeType ||
  before.gaslessFeeValue !== after.gaslessFeeValue;

/** The current pair with the relay's latest terms, or the first option if the relay no longer offers that pair. */
export const resolveLatestSwapPairOption = <P extends Pick<SwapPairOption, "chain" | "token">>(
  current: P | undefined,
  options: readonly P[],
): P | undefined =>
  options.find(({ chain, token }) => chain === current?.chain && token === current.token) ??
  options[0];
