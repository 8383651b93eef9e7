import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useWayTo } from "@/ui/parts/useWayTo";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount } from "@/user/accounts/useUserStore";

/** Opens the trade screen; undefined where the current account can't trade or the app doesn't offer it. */
export function useTradeWay() {
  const openTrade = useWayTo("trade");
  const account = useCurrentAccount();
  const isLegacy = useIsLegacy();
  const isHidden = useServerConfigStore((state) =>
    isFeatureHidden(state.serverConfig, "norvaneTrade"),
  );
  return account?.detectorRootKey && !isLegacy && !isHidden ? openTrade : undefined;
}
