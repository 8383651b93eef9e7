import { useState } from "react";

/** Tells of a refresh that the user has asked for, not of those that come by themselves. */
export function useRefreshByUser(refetch: () => Promise<unknown>) {
  const [isRefetchingByUser, setIsRefetching] = useState(false);
  const refetchByUser = async () => {
    setIsRefetching(true);
    try {
      await refetch();
    } finally {
      setIsRefetching(false);
    }
  };
  return { isRefetchingByUser, refetchByUser };
}
