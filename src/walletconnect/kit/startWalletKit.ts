// Import this module only when a DApp connection is needed, since the kit weighs a megabyte.
import { WalletKit } from "@reown/walletkit";
import { ENV_CONFIG } from "@/base/config/env";
import { connectKitPolyfills } from "@/platform/connectKitPolyfills";
import { secureWalletConnectStorage } from "@/security/vault/walletConnectStorage";
import { createQuietCore, silentLogger } from "./quietCore";

export type KitClient = Awaited<ReturnType<typeof startWalletKit>>;

const { CONNECT_SITE_URL, CONNECT_SITE_ICON_URL } = ENV_CONFIG;

export function createWalletCore() {
  connectKitPolyfills.install();
  return createQuietCore({
    relayUrl: ENV_CONFIG.CONNECT_RELAY_URL,
    projectId: ENV_CONFIG.CONNECT_PROJECT_ID,
    storage: secureWalletConnectStorage,
  });
}

export async function startWalletKit(core: ReturnType<typeof createWalletCore>) {
  const client = await WalletKit.init({
    core,
    metadata: {
      name: "Norvane Wallet",
      description: "Norvane Mobile Wallet",
      url: CONNECT_SITE_URL,
      icons: CONNECT_SITE_ICON_URL ? [CONNECT_SITE_ICON_URL] : [],
    },
    // With its queue, the kit would emit one request at a time, and a dropped one would block all others.
    signConfig: { disableRequestQueue: true },
  });
  // The kit gives its inner client a separate logger.
  client.engine.signClient.logger = silentLogger();
  return client;
}

export { buildApprovedNamespaces, getSdkError } from "@walletconnect/utils";
