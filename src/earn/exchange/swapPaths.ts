// The routes that a swap can take through the exchange's pools: directly, or through DORU.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { SwapFeeTier, type SwapToken } from "../contracts/swapTokens";

type Path = `0x${string}`;

const addressHex = (address: string) => address.slice(2).toLowerCase();
const feeHex = (fee: number) => fee.toString(16).padStart(6, "0");

export const encodeSinglePath = (tokenA: string, tokenB: string, fee: number): Path =>
  `0x${addressHex(tokenA)}${feeHex(fee)}${addressHex(tokenB)}`;

export const encodeMultiPath = (
  tokenA: string,
  tokenB: string,
  tokenC: string,
  feeAB: number,
  feeBC: number,
): Path => `${encodeSinglePath(tokenA, tokenB, feeAB)}${feeHex(feeBC)}${addressHex(tokenC)}`;

/** Which amount the user chose: "in" is what they pay, "out" is what they receive. */
export type QuoteSide = "in" | "out";

export type SwapRoute = {
  /** Symbols, from the token that's paid to the one that's received. */
  path: string[];
  isMultiHop: boolean;
  /** The fees of the pools, in the same order. */
  fees: number[];
};
export type Candidate = { encoded: Path; route: SwapRoute };

const QUOTED_TIERS = [SwapFeeTier.LOW, SwapFeeTier.MEDIUM, SwapFeeTier.HIGH];

/**
 * The routes to request quotes for, with direct ones and low fees first. Pools with the lowest fee tier aren't used.
 * For a chosen output amount, `encoded` starts at the output token.
 */
export function candidatesFor(
  side: QuoteSide,
  tokenIn: SwapToken,
  tokenOut: SwapToken,
  dollar: SwapToken,
): Candidate[] {
  const [first, last] = side === "in" ? [tokenIn, tokenOut] : [tokenOut, tokenIn];
  if (!first.address || !last.address) return [];
  const [from, to] = [first.address, last.address];
  const single = QUOTED_TIERS.map((fee) => ({
    encoded: encodeSinglePath(from, to, fee),
    route: { path: [tokenIn.symbol, tokenOut.symbol], isMultiHop: false, fees: [fee] },
  }));
  const via = dollar.address;
  const isEnd = isSameAddress(from, via) || isSameAddress(to, via);
  if (!via || isEnd) return single;
  const path = [tokenIn.symbol, dollar.symbol, tokenOut.symbol];
  const double = QUOTED_TIERS.flatMap((outer) =>
    QUOTED_TIERS.map((inner) => ({
      encoded: encodeMultiPath(from, via, to, outer, inner),
      route: { path, isMultiHop: true, fees: side === "in" ? [outer, inner] : [inner, outer] },
    })),
  );
  return [...single, ...double];
}
