import { queryClient } from "@/base/query/queryClient";
import type { AccountListener } from "./accountListeners";
import { accountHash } from "./accountHash";

/** Some responses stay cached on the device for a day. A deleted account's history must be removed immediately. */
export const queryCacheListener: AccountListener = {
  warning: "A deleted account's cached data could not be removed:",
  onDelete: ({ account: { detectorRootKey, userID, kelvAddress } }) => {
    const ids = [detectorRootKey && accountHash(detectorRootKey), userID, kelvAddress];
    const belongsToAccount = (key: string) => ids.some((id) => id && key.includes(id));
    queryClient.removeQueries({
      predicate: ({ queryKey }) => belongsToAccount(JSON.stringify(queryKey)),
    });
  },
};
