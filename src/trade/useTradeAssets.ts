import { useMemo } from "react";
import { resolveDOLVIdentifier } from "@/base/config/dolv";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { hasFailed, isFirstLoad } from "@/base/query/useApiState";
import { useIsNVTEnabled, useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { usePurchaseOptions } from "./buy/orderQueries";
import { tradeAssets, type TradeAsset } from "./tradeAsset";

/** The assets that have a tab on the trade screen. `enabled`: the screen is focused. */
export function useTradeAssets(enabled = true): {
  assets: readonly TradeAsset[];
  isLoading: boolean;
  /** There are no assets, because every request for them failed. */
  isError: boolean;
  refetch: () => void;
} {
  const networkMode = useCurrentAccountNetworkMode();
  const hasTokens = useIsNVTEnabled();
  const id = useServerConfigStore(({ serverConfig }) =>
    resolveDOLVIdentifier(networkMode === DEFAULT_NETWORK_MODE.MAIN_NET, serverConfig),
  );
  const options = usePurchaseOptions(enabled);
  const token = useNVTDetail(id, enabled && hasTokens);
  const item = hasTokens ? token.data : undefined;
  const onSale = options.data?.assets;
  const assets = useMemo(
    () => tradeAssets(hasTokens ? { id, item } : undefined, onSale),
    [hasTokens, id, item, onSale],
  );
  return {
    assets,
    // Retries don't count as loading, so that the forms stay open and keep what the user has typed.
    isLoading: isFirstLoad(options) || (hasTokens && isFirstLoad(token)),
    isError: assets.length === 0 && hasFailed(options) && (!hasTokens || hasFailed(token)),
    refetch: () => {
      void options.refetch();
      if (hasTokens) void token.refetch();
    },
  };
}
