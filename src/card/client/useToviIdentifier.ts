import { resolveDOLVIdentifier } from "@/base/config/dolv";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useBrelToviIdentifier } from "./useBrelToviIdentifier";

/** The token that the service accepts. Until the service reports it, this network's dollar token. */
export function useToviIdentifier(isSignedIn: boolean): string {
  const isMainNet = useCurrentAccountNetworkMode() === DEFAULT_NETWORK_MODE.MAIN_NET;
  const fallback = useServerConfigStore(({ serverConfig }) =>
    resolveDOLVIdentifier(isMainNet, serverConfig),
  );
  return useBrelToviIdentifier(fallback, isSignedIn).identifier;
}
