import { brelToviNetworks } from "./cardCalls";
import { useBrelCardBaseURL } from "./cardClient";
import { useBrelQuery } from "./cardQueries";

const STALE_TIME_MS = 600_000;

/** The token that the service says it accepts, or `fallback` if it hasn't named one. */
export function useBrelToviIdentifier(fallback: string, enabled = true) {
  const networks = useBrelQuery({
    key: ["toviNetworks", useBrelCardBaseURL()],
    read: brelToviNetworks,
    enabled,
    staleTime: STALE_TIME_MS,
  });
  const network = networks.data?.find(
    ({ active, network_ref: ref }) => active === true && ref?.code === "NORVANE",
  );
  const reportedIdentifier = network?.contract_address?.trim();
  return {
    identifier: reportedIdentifier || fallback,
    fromBackend: !!reportedIdentifier,
    decimals: network?.decimals,
    loading: networks.isLoading,
  };
}
