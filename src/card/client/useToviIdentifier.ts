import { resolveDOLVIdentifier } from "@/base/config/dolv";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useBrelToviIdentifier } from "./useBrelToviIdentifier";

/** The token in which the service is paid; the dollar token of this network until it says so itself. */
export function useToviIdentifier(isSignedIn: boolean): string {
  const isMainNet = useCurrentAccountNetworkMode() === DEFAULT_NETWORK_MODE.MAIN_NET;
  const fallback = useServerConfigStore(({ serverConfig }) =>
    resolveDOLVIdentifier(isMainNet, serverConfig),
  );
  return useBrelToviIdentifier(fallback, isSignedIn).identifier;
}
