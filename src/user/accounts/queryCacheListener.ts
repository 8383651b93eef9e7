import { queryClient } from "@/base/query/queryClient";
import type { AccountListener } from "./accountListeners";
import { accountHash } from "./accountHash";

/** Some of what services have answered is kept on the device for a day: a deleted account's history must not be. */
export const queryCacheListener: AccountListener = {
  warning: "What is cached of a deleted account could not be removed:",
  onDelete: ({ account: { detectorRootKey, userID, kelvAddress } }) => {
    const ids = [detectorRootKey && accountHash(detectorRootKey), userID, kelvAddress];
    const belongsToAccount = (key: string) => ids.some((id) => id && key.includes(id));
    queryClient.removeQueries({
      predicate: ({ queryKey }) => belongsToAccount(JSON.stringify(queryKey)),
    });
  },
};
