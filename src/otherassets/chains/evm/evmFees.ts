// What a transfer on an EVM chain costs. The sender signs a ceiling for the price of gas; the block then takes
// its base fee, which may move by an eighth with each block, and the tip.
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";

/** All in wei per gas. */
export type EvmFeeQuote = {
  maxFeePerGas: bigint;
  maxPriorityFeePerGas: bigint;
  /** The price at which an Ethereum transfer is likely to settle. */
  expectedFeePerGas: bigint;
};

/** Where a token transfer can't be estimated. */
export const FALLBACK_ERC20_TRANSFER_GAS = 80_000n;

/** The least tip in wei per gas that miners are offered. */
export const EVM_FEE_FLOORS: Record<"MAIN_NET" | "TEST_NET_2", bigint> = {
  [DEFAULT_NETWORK_MODE.MAIN_NET]: 10_000_000n,
  [DEFAULT_NETWORK_MODE.TEST_NET_2]: 1_000_000n,
};

export const feeFloorOf = (networkMode: NetworkMode): bigint =>
  networkMode === DEFAULT_NETWORK_MODE.MAIN_NET
    ? EVM_FEE_FLOORS.MAIN_NET
    : EVM_FEE_FLOORS.TEST_NET_2;

const highest = (...values: bigint[]): bigint =>
  values.reduce((most, value) => (value > most ? value : most));

const median = (values: readonly bigint[]): bigint =>
  [...values].sort((a, b) => (a < b ? -1 : a > b ? 1 : 0))[Math.floor(values.length / 2)] ?? 0n;

/** The ceiling still covers the transfer when the base fee doubles while it waits. */
export function quoteEvmFees(
  {
    baseFeePerGas,
    suggestedPriorityFee,
    recentPriorityFees,
  }: {
    baseFeePerGas: bigint;
    suggestedPriorityFee: bigint;
    /** Empty blocks tell 0. */
    recentPriorityFees: readonly bigint[];
  },
  floor: bigint,
): EvmFeeQuote {
  const recent = median(recentPriorityFees.filter((fee) => fee > 0n));
  const tip = highest(suggestedPriorityFee, recent, floor);
  return {
    maxFeePerGas: 2n * baseFeePerGas + tip,
    maxPriorityFeePerGas: tip,
    expectedFeePerGas: baseFeePerGas + tip,
  };
}

/** An estimate holds for the present block; the next one may need a little more. */
export const bufferEvmGas = (gas: bigint): bigint => (gas * 120n) / 100n;

/** What a send form keeps back of the coin balance. */
export const reservedEvmFeeWei = ({ maxFeePerGas }: EvmFeeQuote, gas: bigint): bigint =>
  maxFeePerGas * bufferEvmGas(gas);

/** What a send form shows. */
export const expectedEvmFeeWei = (network: string, quote: EvmFeeQuote, gas: bigint): bigint =>
  network === "ethereum" ? quote.expectedFeePerGas * gas : reservedEvmFeeWei(quote, gas);
