import { isUsdtGaslessSwapOrder } from "../gasless/payload";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";

/**
 * How an order's deposit is paid:
 * - token: in the user token, on the main chain
 * - relay: through the transfer relay, its fee in the stablecoin
 * - forward: through the swap relay's own forwarder, the same way
 * - native: by the wallet itself, its fee in the chain's coin
 */
export type DepositMode = "token" | "relay" | "forward" | "native";

type Opened = { gasless?: SwapGaslessDetail; transferGasless?: object };

export function depositModeOf(order: SwapOrder, { gasless, transferGasless }: Opened): DepositMode {
  if (order.direction === "sell_nvt") return "token";
  if (transferGasless || order.gas_payment_method === "gasless_v2") return "relay";
  return isUsdtGaslessSwapOrder(order, gasless ?? order.gasless) ? "forward" : "native";
}

/** What the relay tells now goes before what the form was told. */
export const mergedDetail = (
  opened: SwapGaslessDetail | undefined,
  polled: SwapGaslessDetail | undefined,
): SwapGaslessDetail | undefined =>
  opened && polled ? { ...opened, ...polled } : (polled ?? opened);
