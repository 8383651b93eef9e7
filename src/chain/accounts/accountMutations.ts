// Requests by which accounts are made and made known. Their parameters hold keys and recovery phrases: the
// cache lets go of them as soon as no screen shows the request any more.
import { useMutation } from "@tanstack/react-query";
import { API_REFETCH_RETRY_NETWORK_ERR } from "@/app/base/config/constants";
import type { NetworkMode } from "@/app/base/config/networkModes";
import { MUTATION_KEYS } from "@/app/base/query/queryKeys";
import { useApiState } from "@/app/base/query/useApiState";
import { boardDAZAccount, createDAZAccount, ImportDAZAccount } from "../node/dazAccount";
import { accountGenerateFromMnemonic, importViewOnlyAccount } from "../node/legacyAccount";

type Call<P, R> = (params: P, networkMode?: NetworkMode) => Promise<R>;

type Options = { retry?: number; retryDelay?: number };

/** `networkMode` is the network that the whole flow began with; without it the current one. */
function useAccountRequest<P, R>(
  name: keyof typeof MUTATION_KEYS,
  call: Call<P, R>,
  options?: Options,
) {
  return useApiState(
    useMutation({
      mutationKey: [name],
      mutationFn: ({ params, networkMode }: { params: P; networkMode?: NetworkMode }) =>
        call(params, networkMode),
      gcTime: 0,
      ...options,
    }),
  );
}

export const useCreateDAZAccount = () =>
  useAccountRequest(MUTATION_KEYS.CREATE_DAZ_ACCOUNT, createDAZAccount);

export const useImportDAZAccount = () =>
  useAccountRequest(MUTATION_KEYS.IMPORT_DAZ_ACCOUNT, ImportDAZAccount);

/** Boarding the same account twice changes nothing, so it may be tried again. */
export const useBoardDAZAccount = () =>
  useAccountRequest(MUTATION_KEYS.BOARD_DAZ_ACCOUNT, boardDAZAccount, {
    retry: 1,
    retryDelay: API_REFETCH_RETRY_NETWORK_ERR,
  });

export const useImportViewOnlyAccount = () =>
  useAccountRequest(MUTATION_KEYS.IMPORT_VIEW_ONLY_ACCOUNT, importViewOnlyAccount);

export const useAccountGenerateFromMnemonic = () =>
  useAccountRequest(MUTATION_KEYS.ACCOUNT_GENERATE_FROM_MNEMONIC, accountGenerateFromMnemonic);
