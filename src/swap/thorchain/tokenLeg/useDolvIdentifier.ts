import { resolveDOLVIdentifier } from "@/base/config/dolv";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

/** The dollar token of the current network. */
export function useDolvIdentifier(): string {
  const networkMode = useCurrentAccountNetworkMode();
  return useServerConfigStore(({ serverConfig }) =>
    resolveDOLVIdentifier(networkMode === "MAIN_NET", serverConfig),
  );
}
