import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";

/** Runs when the user pulls down to refresh. Rejects unless everything could be loaded. */
export async function refetchAll(...reads: readonly (() => Promise<boolean>)[]): Promise<void> {
  // The configuration contains the URLs of the services.
  await ensureCurrentServerConfig();
  if (!useServerConfigStore.getState().serverConfig) {
    throw new Error("Server configuration unavailable");
  }
  const results = await Promise.all(reads.map((read) => read()));
  if (results.includes(false)) throw new Error("refresh failed");
}
