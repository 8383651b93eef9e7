import { useState } from "react";

/** Reports a refresh requested by the user, but not automatic ones. */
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
