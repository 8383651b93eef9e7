import { getConfiguredChainId } from "@/base/config/chainIds";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useCurrentStatus } from "../accounts/currentStatus";
import { useIsNVTEnabled, useNVTDetail } from "./tokenQueries";
import { getToviGasFee } from "./toviBalance";
import { getToviPaymentIdentifier } from "./toviPaymentRules";

/**
 * What paying an order in the payment token needs. Where such orders can't be paid (another kind of account, a network
 * of the user's own, switched off from outside) token and balance stay unknown, whatever `active` says.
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
    /** Empty where none is configured. */
    identifier,
    nvt: isActive && !nvtQuery.isError ? (nvtQuery.data ?? undefined) : undefined,
    /** In sub-units. */
    kelvSpendable: isActive && !kelvQuery.isError ? kelvQuery.data?.txMaxSpendable : undefined,
    /** In KELV; known whether or not such orders can be paid. */
    gasFee: getToviGasFee(config),
    nvtQuery,
    kelvQuery,
  };
}
