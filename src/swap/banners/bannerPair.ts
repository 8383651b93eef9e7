import type { OtherAssetsSwapMetadata } from "@/user/otherAssets/useOtherAssetsStore";
import { parseThorchainBannerId } from "../relay/bannerIds";
import type { SwapOrder } from "../relay/order";
import {
  isThorchainSell,
  thorchainCoinSymbol,
  type ThorchainOrder,
} from "../thorchain/relay/thorchainOrder";

export type SwapBannerPair = {
  nvtSymbol: string;
  evmSymbol: string;
  evmChain: string | undefined;
  isSell: boolean;
};

type Known = Partial<
  Pick<OtherAssetsSwapMetadata, "nvtSymbol" | "counterSymbol" | "counterChain" | "direction">
>;

/** What a swap's banner shows. Until the order has loaded, this comes from what the device saved about it. */
export function resolveSwapBannerPair({
  swapId,
  nvtSymbol,
  counterSymbol,
  counterChain,
  direction,
  order,
  thorchainOrder,
}: Known & { swapId: string; order?: SwapOrder; thorchainOrder?: ThorchainOrder }): SwapBannerPair {
  if (thorchainOrder) {
    return {
      nvtSymbol: nvtSymbol || "TOVI",
      evmSymbol: thorchainCoinSymbol(thorchainOrder),
      evmChain: thorchainOrder.coin_chain || thorchainOrder.coin?.chain,
      isSell: isThorchainSell(thorchainOrder),
    };
  }
  if (parseThorchainBannerId(swapId)) {
    return {
      nvtSymbol: nvtSymbol || "TOVI",
      evmSymbol: counterSymbol ?? "",
      evmChain: counterChain,
      isSell: direction === "sell_nvt",
    };
  }
  return {
    nvtSymbol: nvtSymbol || "NVT",
    evmSymbol: order?.token.toUpperCase() ?? counterSymbol ?? "",
    evmChain: order?.chain ?? counterChain,
    isSell: (order?.direction ?? direction) === "sell_nvt",
  };
}
