import { isFeatureHidden } from "@/app/base/config/serverConfig";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { useWayTo } from "@/ui/kit/parts/useWayTo";
import { useIsLegacy } from "../accounts/useIsLegacy";
import { useCurrentAccount } from "../accounts/useUserStore";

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
