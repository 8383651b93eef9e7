import { onlineManager } from "@tanstack/react-query";

/** Refetches a balance when the user pulls to refresh. Rejects if that fails, so that the user is told. */
export async function refetchBalance(refetch: () => Promise<{ isError: boolean }>): Promise<void> {
  // Offline, the query would wait for the connection to return, and so would the user.
  if (!onlineManager.isOnline()) throw new Error("offline");
  if ((await refetch()).isError) throw new Error("refresh failed");
}
