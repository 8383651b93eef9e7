// Swaps on the exchange. Load this module only where it's needed: it imports viem, which is large.
import { encodeFunctionData, type Hex } from "viem";
import { bn } from "@/base/amounts/decimal";
import type { NetworkMode } from "@/base/config/networkModes";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { getSwapContracts } from "../contracts/contracts";
import { DEFAULT_FEE_TIER, getDoruToken, type SwapToken } from "../contracts/swapTokens";
import { toUnits } from "../units";
import type { Write } from "../write/contractWrite";
import type { EarnAccount } from "../write/writeNote";
import type { QuoteRequest } from "./quote";
import { encodeMultiPath, encodeSinglePath, type SwapRoute } from "./swapPaths";

export type SwapRequest = {
  tokenIn: SwapToken;
  tokenOut: SwapToken;
  /** In base units, like `amountOutMin`. */
  amountIn: bigint;
  amountOutMin: bigint;
  route: SwapRoute;
  deadlineMinutes: number;
};

/**
 * What a swap pays and receives, in base units: the amount that the user typed, and the exact quote for the other one.
 * The quote's text is cut off, so paying that much would buy less than the user wants.
 */
export function swapUnits(
  { side, tokenIn, tokenOut, amount }: QuoteRequest,
  quoted: bigint,
): { give: bigint; get: bigint } {
  return side === "in"
    ? { give: toUnits(amount, tokenIn.decimals), get: quoted }
    : { give: quoted, get: toUnits(amount, tokenOut.decimals) };
}

/** The minimum to accept for an amount in base units if the price may move by this many percent. */
export const minAfterSlippage = (units: bigint, percent: number): bigint =>
  BigInt(bn(units).times(bn(100).minus(percent)).idiv(100).toFixed());

/** In seconds since 1970, by the chain's clock, since the device's may be wrong. */
export async function deadlineIn(minutes: number, networkMode: NetworkMode): Promise<bigint> {
  const { timestamp } = await createVexaClient(networkMode).getBlock();
  return timestamp + BigInt(minutes * 60);
}

function pathOf(request: SwapRequest, networkMode: string): Hex {
  const { tokenIn, tokenOut, route } = request;
  const [from = "", to = ""] = [tokenIn.address, tokenOut.address];
  const [first, second] = route.fees;
  const via = getDoruToken(networkMode).address;
  return route.isMultiHop && first && second && via
    ? encodeMultiPath(from, via, to, first, second)
    : encodeSinglePath(from, to, first || DEFAULT_FEE_TIER);
}

export async function executeSwap(
  account: EarnAccount,
  write: Write,
  request: SwapRequest,
): Promise<void> {
  const { tokenIn, tokenOut, amountIn, amountOutMin, deadlineMinutes } = request;
  const deadline = await deadlineIn(deadlineMinutes, account.networkMode);
  const { address: router, abi } = getSwapContracts(account.networkMode).swapRouter;
  const hasAddresses = !!(router && tokenIn.address && tokenOut.address);
  const wallet = account.address as Hex;
  const exactInput = {
    abi,
    functionName: "exactInput",
    args: [
      {
        path: hasAddresses ? pathOf(request, account.networkMode) : "0x",
        // The router receives the wrapped coin and unwraps it in the same transaction.
        recipient: tokenOut.isNative && router ? router : wallet,
        deadline,
        amountIn,
        amountOutMinimum: amountOutMin,
      },
    ],
  } as const;
  const unwrap = () =>
    encodeFunctionData({
      abi,
      functionName: "unwrapWETH9",
      args: [amountOutMin, wallet],
    });
  await write({
    step: "swap",
    // If an address is missing, nothing is signed.
    address: hasAddresses ? router : undefined,
    value: tokenIn.isNative ? amountIn : 0n,
    ...(tokenOut.isNative
      ? {
          abi,
          functionName: "multicall",
          args: [[encodeFunctionData(exactInput), unwrap()]],
        }
      : exactInput),
  });
}
