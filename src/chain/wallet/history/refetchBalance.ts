import { onlineManager } from "@tanstack/react-query";

/** A pull at a history succeeds with this, and fails with it. */
export async function refetchBalance(refetch: () => Promise<{ isError: boolean }>): Promise<void> {
  // The query would wait for the network, and the user with it.
  if (!onlineManager.isOnline()) throw new Error("offline");
  if ((await refetch()).isError) throw new Error("refresh failed");
}
