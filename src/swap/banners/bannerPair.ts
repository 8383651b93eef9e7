import type { SwapOrder } from "../relay/order";

export type SwapBannerPair = {
  nvtSymbol: string;
  evmSymbol: string;
  evmChain: string | undefined;
  isSell: boolean;
};

/** What a swap's banner shows; most of it comes with the order. */
export const resolveSwapBannerPair = ({
  nvtSymbol,
  order,
}: {
  nvtSymbol: string | undefined;
  order: SwapOrder | undefined;
}): SwapBannerPair => ({
  nvtSymbol: nvtSymbol || "NVT",
  evmSymbol: order?.token.toUpperCase() ?? "",
  evmChain: order?.chain,
  isSell: order?.direction === "sell_nvt",
});
