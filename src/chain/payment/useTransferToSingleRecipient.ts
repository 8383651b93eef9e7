import { useMutation } from "@tanstack/react-query";
import { MUTATION_KEYS } from "@/base/query/queryKeys";
import { useApiState } from "@/base/query/useApiState";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { transferToSingleRecipient, type TransferParams } from "../node/legacyAccount";

/** A payment from a legacy account. It is sent once: a lost answer doesn't mean that it was not paid. */
export function useTransferToSingleRecipient() {
  const networkMode = useCurrentAccountNetworkMode();
  return useApiState(
    useMutation({
      mutationKey: [MUTATION_KEYS.TRANSFER_TO_SINGLE_RECIPIENT],
      mutationFn: (params: TransferParams) => transferToSingleRecipient(params, networkMode),
      retry: false,
      gcTime: 0,
    }),
  );
}
