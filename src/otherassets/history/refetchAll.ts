import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";

/** What a pull does. It succeeds only when everything could be read. */
export async function refetchAll(...reads: readonly (() => Promise<boolean>)[]): Promise<void> {
  // It names the services that are asked.
  await ensureCurrentServerConfig();
  if (!useServerConfigStore.getState().serverConfig) {
    throw new Error("Server configuration unavailable");
  }
  const results = await Promise.all(reads.map((read) => read()));
  if (results.includes(false)) throw new Error("refresh failed");
}
