import { isUsdtGaslessSwapOrder } from "../gasless/payload";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";

/**
 * How an order's deposit is paid:
 * - token: in the user token, on the main chain
 * - relay: through the transfer relay, which takes its fee in the stablecoin
 * - forward: through the swap relay's own forwarder, which also takes its fee in the stablecoin
 * - native: directly by the wallet, with the network fee in the chain's native coin
 */
export type DepositMode = "token" | "relay" | "forward" | "native";

type Opened = { gasless?: SwapGaslessDetail; transferGasless?: object };

export function depositModeOf(order: SwapOrder, { gasless, transferGasless }: Opened): DepositMode {
  if (order.direction === "sell_nvt") return "token";
  if (transferGasless || order.gas_payment_method === "gasless_v2") return "relay";
  return isUsdtGaslessSwapOrder(order, gasless ?? order.gasless) ? "forward" : "native";
}

/** The latest details from the relay take precedence over those that the form received. */
export const mergedDetail = (
  opened: SwapGaslessDetail | undefined,
  polled: SwapGaslessDetail | undefined,
): SwapGaslessDetail | undefined =>
  opened && polled ? { ...opened, ...polled } : (polled ?? opened);
