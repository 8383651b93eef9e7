import { useIsFocused } from "@react-navigation/native";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useBrelCardBaseURL } from "../../client/cardClient";
import { CARD_FAST_POLL_MS } from "../../client/cardQueries";
import { remitQueries, useRemitQuery } from "./remitQueries";

/**
 * Whether remittance is available: enabled by the service, not hidden in this version of the app, and offered on this
 * network.
 */
export function useBrelRemitSettings(isWanted = true) {
  const isFocused = useIsFocused();
  const hasService = useBrelCardBaseURL() !== "";
  const isHidden = useServerConfigStore(({ serverConfig }) =>
    isFeatureHidden(serverConfig, "norvaneRemit"),
  );
  const query = useRemitQuery(remitQueries.settings, {
    enabled: isWanted && hasService,
    isOpenToAll: true,
    // Signing in must not hide the section, even briefly.
    keepsLast: true,
    // Keep trying, since a hidden section has no retry button.
    pollInterval: (answer) => (isFocused && answer === undefined ? CARD_FAST_POLL_MS : undefined),
  });
  // Once a request has failed, ignore the previous response, or the section would reappear with each retry.
  const isOutdated = query.isPlaceholderData && query.errorUpdateCount > 0;
  const settings = isOutdated ? undefined : query.data;
  const enabled = settings?.enabled === true;
  const gated = isHidden || !hasService;
  return { query, settings, enabled, gated, visible: enabled && !gated };
}
