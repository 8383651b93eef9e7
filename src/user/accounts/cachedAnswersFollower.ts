import { queryClient } from "@/base/query/queryClient";
import type { AccountFollower } from "./accountFollowers";
import { ownerMark } from "./ownerMark";

/** Some of what services have answered is kept on the device for a day: a deleted account's history must not be. */
export const cachedAnswersFollower: AccountFollower = {
  warning: "What is cached of a deleted account could not be removed:",
  onDelete: ({ account: { detectorRootKey, userID, kelvAddress } }) => {
    const marks = [detectorRootKey && ownerMark(detectorRootKey), userID, kelvAddress];
    const isItsOwn = (key: string) => marks.some((mark) => mark && key.includes(mark));
    queryClient.removeQueries({ predicate: ({ queryKey }) => isItsOwn(JSON.stringify(queryKey)) });
  },
};
