import { ENV_CONFIG } from "./env";
import type { ServerConfig } from "./serverConfig";
import { useServerConfigStore } from "./useServerConfigStore";

/** The dollar token's identifier. All networks except the mainnet use the testnet's. */
export const resolveDOLVIdentifier = (
  isMainNet: boolean,
  config: ServerConfig | null | undefined,
): string =>
  isMainNet
    ? config?.DOLV_IDENTIFIER_MAINNET || ENV_CONFIG.DOLV_IDENTIFIER_MAINNET
    : config?.DOLV_IDENTIFIER_TESTNET2 || ENV_CONFIG.DOLV_IDENTIFIER_TESTNET2;

/** Whether this is the dollar token of either network, according to the current remote configuration. */
export function isDOLVIdentifier(identifier: string | null | undefined): boolean {
  const { serverConfig } = useServerConfigStore.getState();
  return (
    !!identifier &&
    [true, false].some((isMainNet) => resolveDOLVIdentifier(isMainNet, serverConfig) === identifier)
  );
}
