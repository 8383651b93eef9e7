// After a swap's deposit was submitted on Tron, the wallet's next deposit waits until the forwarder has used the first
// deposit's nonce, but no longer than a minute. Otherwise, the two deposits would race each other.
import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { create } from "zustand";
import { withoutEntry, type ByName } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { randomUuid } from "@/base/encoding/randomUuid";
import { isFirstLoad } from "@/base/query/useApiState";
import { isFilledText, type SwapOrder } from "../relay/order";
import { SWAP_POLL_MS, useSwapOrder } from "../relay/orderQueries";
import { canNeverArrive } from "./recovery";

const MAX_WAIT_MS = 60_000;

type PendingNonce = {
  submissionId: string;
  nonce: string;
  swapId: string;
  submittedAt: number;
};

type Cooldown = {
  pendingByWallet: ByName<PendingNonce>;
  markPendingNonce: (key: string, nonce: string, swapId: string) => void;
  /** Without `submissionId`, clears the swap's submission regardless of its ID. */
  clearPending: (key: string, swapId: string, submissionId?: string) => void;
};

/** Empty if there's no address. */
export function swapGaslessCooldownKey(networkMode: NetworkMode, walletAddress: string): string {
  const address = walletAddress.trim();
  return address && `${networkMode}:${address}`;
}

export const useSwapGaslessCooldownStore = create<Cooldown>()((set, get) => ({
  pendingByWallet: {},
  markPendingNonce: (key, nonce, swapId) => {
    if (!key || !nonce || !swapId) return;
    const pending = { submissionId: randomUuid(), nonce, swapId, submittedAt: Date.now() };
    set(({ pendingByWallet }) => ({ pendingByWallet: { ...pendingByWallet, [key]: pending } }));
    setTimeout(() => {
      if (get().pendingByWallet[key] === pending) get().clearPending(key, swapId);
    }, MAX_WAIT_MS);
  },
  clearPending: (key, swapId, submissionId) =>
    set((state) => {
      const pending = state.pendingByWallet[key];
      const isMatch =
        pending?.swapId === swapId &&
        (submissionId === undefined || submissionId === pending.submissionId);
      return isMatch ? { pendingByWallet: withoutEntry(state.pendingByWallet, key) } : state;
    }),
}));

/** Contracts on Tron. */
type Contracts = { forwarderAddress: string };

type NonceParams = {
  networkMode: NetworkMode;
  walletAddress: string;
  contracts: Contracts | undefined;
  nonce: string | undefined;
  enabled?: boolean;
  refetchInterval?: number;
};

export const useTronGaslessNonceUsed = ({
  networkMode,
  walletAddress,
  contracts,
  nonce,
  enabled = true,
  refetchInterval,
}: NonceParams) =>
  useQuery({
    queryKey: [
      "tronGaslessNonceUsed",
      networkMode,
      walletAddress,
      contracts?.forwarderAddress,
      nonce,
    ],
    queryFn: async () => {
      if (!walletAddress || !contracts || !nonce) {
        throw new Error("Missing wallet address, contracts, or nonce");
      }
      const { readTronGaslessNonceUsed } = await import("@/otherassets/relays/tron/tronForwarder");
      const { forwarderAddress } = contracts;
      return readTronGaslessNonceUsed({
        networkMode,
        owner: walletAddress,
        nonce,
        forwarderAddress,
      });
    },
    enabled: enabled && walletAddress !== "" && contracts !== undefined && !!nonce,
    retry: false,
    staleTime: 0,
    refetchInterval,
  });

export const isNonceReady = (used: boolean | undefined, nonce: string | undefined): boolean =>
  !nonce || used === true;

/** Whether the order's deposit can no longer reach the forwarder. */
function hasEndedWithoutBroadcast(order: SwapOrder): boolean {
  const { gasless, status, source_tx_hash } = order;
  if (isFilledText(source_tx_hash) || isFilledText(gasless?.tx_hash)) return false;
  return status === "cancelled" || gasless?.status === "cancelled" || canNeverArrive(gasless);
}

/** `isWaiting` means that another swap's deposit is still in progress. A swap never waits for its own deposit. */
export function useTronNonceWait({
  networkMode,
  walletAddress,
  contracts,
  enabled,
  currentSwapId,
}: {
  networkMode: NetworkMode;
  walletAddress: string;
  contracts: Contracts | undefined;
  enabled: boolean;
  currentSwapId?: string;
}) {
  const key = swapGaslessCooldownKey(networkMode, walletAddress);
  const pending = useSwapGaslessCooldownStore((state) => state.pendingByWallet[key]);
  const isActive = enabled && pending !== undefined;
  const { nonce, swapId = "", submissionId } = pending ?? {};

  const used = useTronGaslessNonceUsed({
    networkMode,
    walletAddress,
    contracts,
    nonce,
    enabled: isActive,
    refetchInterval: SWAP_POLL_MS,
  });
  const previousOrder = useSwapOrder(
    networkMode,
    swapId,
    SWAP_POLL_MS,
    isActive,
    submissionId,
  ).data;
  const hasEnded =
    previousOrder?.order.swap_id === swapId && hasEndedWithoutBroadcast(previousOrder.order);
  const isOver = isNonceReady(used.data, nonce) || hasEnded;

  useEffect(() => {
    if (!isActive || !isOver) return;
    useSwapGaslessCooldownStore.getState().clearPending(key, swapId, submissionId);
  }, [isActive, isOver, key, swapId, submissionId]);

  const isWaiting = isActive && swapId !== currentSwapId && !isOver;
  return { isWaiting, isLoading: isWaiting && isFirstLoad(used) };
}
