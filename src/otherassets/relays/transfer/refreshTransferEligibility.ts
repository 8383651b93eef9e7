import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";

/** The relay pays for one approval of a wallet: what it has said before a payment doesn't hold for the next one. */
export const refreshTransferEligibility = (): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: [QUERY_KEYS.TRANSFER_GASLESS, "eligibility"] });
