import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";

/**
 * The relay pays only for a wallet's first approval, so what it said before a payment may not apply to the next one.
 */
export const refreshTransferEligibility = (): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: [QUERY_KEYS.TRANSFER_GASLESS, "eligibility"] });
