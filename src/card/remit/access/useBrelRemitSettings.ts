import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useBrelCardBaseURL } from "../../client/cardClient";
import { remitQueries, useRemitQuery } from "./remitQueries";

/** Whether remittance is offered: by the service, for this version of the app, and on this network. */
export function useBrelRemitSettings(isWanted = true) {
  const hasService = useBrelCardBaseURL() !== "";
  const isHidden = useServerConfigStore(({ serverConfig }) =>
    isFeatureHidden(serverConfig, "norvaneRemit"),
  );
  const query = useRemitQuery(remitQueries.settings, {
    enabled: isWanted && hasService,
    isOpenToAll: true,
    // Signing in must not take the section away for a moment.
    keepsLast: true,
  });
  const enabled = query.data?.enabled === true;
  const gated = isHidden || !hasService;
  return { query, settings: query.data, enabled, gated, visible: enabled && !gated };
}
