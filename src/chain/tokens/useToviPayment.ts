import { getConfiguredChainId } from "@/base/config/chainIds";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useCurrentStatus } from "../accounts/currentStatus";
import { useIsNVTEnabled, useNVTDetail } from "./tokenQueries";
import { getToviGasFee } from "./toviBalance";
import { getToviPaymentIdentifier } from "./toviPaymentRules";

/**
 * What's needed to pay an order in the payment token. Even if `active` is true, the token and the balance stay
 * undefined if the account can't hold tokens, if it's on a network that the user has added, or if the remote
 * configuration has turned such orders off.
 */
export function useToviPayment(active: boolean, enabled = true) {
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const isNVTEnabled = useIsNVTEnabled();
  const identifier = getToviPaymentIdentifier(networkMode, config);
  const isActive =
    active &&
    isNVTEnabled &&
    config?.isKavoEnabledForDAZ === true &&
    identifier !== "" &&
    getConfiguredChainId(config, networkMode, "norvane") !== undefined;

  const nvtQuery = useNVTDetail(identifier, isActive && enabled);
  const kelvQuery = useCurrentStatus(isActive && enabled);
  return {
    /** Empty if none is configured. */
    identifier,
    nvt: isActive && !nvtQuery.isError ? (nvtQuery.data ?? undefined) : undefined,
    /** In sub-units. */
    kelvSpendable: isActive && !kelvQuery.isError ? kelvQuery.data?.txMaxSpendable : undefined,
    /** In KELV. Also set if such orders can't be paid. */
    gasFee: getToviGasFee(config),
    nvtQuery,
    kelvQuery,
  };
}
