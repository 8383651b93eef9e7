// What screens read of the layer-2 chain and its services: by address and network mode, shared by all of them. What was
// read last stays when a node doesn't answer; an answer for another wallet never shows.
import { useQuery } from "@tanstack/react-query";
import type { Hex, PublicClient } from "viem";
import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { refetchAfterError, pollOnceLoaded } from "@/base/query/refetchIntervals";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { useIsInUse } from "@/ui/navigation/screenUse";
import type { EarnAddress } from "../write/writeNote";
import { useVexaWallet } from "./useVexaWallet";

export type ReadContext = { client: PublicClient; address: Hex; networkMode: string };

const keyOf = (networkMode: string, holder: string, about: readonly (string | undefined)[]) => [
  QUERY_KEYS.VEXA_EARN,
  networkMode,
  holder,
  ...about,
];

/** Ends when what a wallet's screens know under this name has been read again, or could not be. */
export const refetchChainQuery = (
  { networkMode, address }: EarnAddress,
  name: string,
): Promise<void> => queryClient.refetchQueries({ queryKey: keyOf(networkMode, address, [name]) });

type Options = {
  /** In ms, from the first answer on; without it the reading comes when a screen opens, and after each write. */
  every?: number;
  enabled?: boolean;
  /** It is about nobody's wallet. */
  isPublic?: boolean;
};

/** `about`: its name, and all that the answer depends on besides the wallet. */
export function useChainQuery<T>(
  about: readonly (string | undefined)[],
  read: (reader: ReadContext) => Promise<T>,
  { every, enabled = true, isPublic = false }: Options = {},
) {
  const { address = "", networkMode, chain } = useVexaWallet();
  const isInUse = useIsInUse();
  const holder = isPublic ? "" : address;
  return useQuery({
    queryKey: keyOf(networkMode, holder, about),
    queryFn: () =>
      read({
        client: createVexaClient(networkMode) as PublicClient,
        address: address as Hex,
        networkMode,
      }),
    enabled: enabled && isInUse && chain !== undefined && (isPublic || address !== ""),
    refetchInterval: every === undefined ? refetchAfterError : pollOnceLoaded(every),
    // Offline it fails at once, where the cache's own way is to wait without a word.
    networkMode: "always",
  });
}
