import { useNavigation } from "@react-navigation/native";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount } from "@/user/accounts/useUserStore";

type Params = ReactNavigation.RootParamList["trade"];

/**
 * Returns a function that opens the trade screen. Undefined if the current account can't trade, or if the app doesn't
 * offer it.
 */
export function useOpenTrade() {
  const navigation = useNavigation();
  const account = useCurrentAccount();
  const isLegacy = useIsLegacy();
  const isHidden = useServerConfigStore((state) =>
    isFeatureHidden(state.serverConfig, "norvaneTrade"),
  );
  const mayTrade = account?.detectorRootKey && !isLegacy && !isHidden;
  return mayTrade ? (params?: Params) => navigation.navigate("trade", params) : undefined;
}
