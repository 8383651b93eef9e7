// Rewards that are frozen on the chain until the wallet confirms the claim, or until the claim expires. If a saved
// claim were lost, its reward would stay frozen until the claim expired.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { listOf, number, record, text } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";
import type { EarnAddress } from "../write/writeNote";

export type RewardClaim = EarnAddress & {
  poolId: string;
  /** The claim's ID on the chain. */
  orderId: string;
  /** The transaction that created the claim. */
  hash: string;
  /** In ms. */
  claimedAt: number;
};
type State = {
  claims: RewardClaim[];
  save: (claim: RewardClaim) => void;
  remove: (orderId: string) => void;
};

const claimsSchema = listOf(
  record({
    networkMode: text,
    address: text,
    poolId: text,
    orderId: text,
    hash: text,
    claimedAt: number,
  }),
);

export const useRewardClaimStore = createPersistedStore<State, Pick<State, "claims">>(
  {
    name: "bridge-reward-claims",
    saved: ({ claims }) => ({ claims }),
    restore: ({ claims }) => ({ claims: claimsSchema(claims) ?? [] }),
  },
  (set) => ({
    claims: [],
    save: (claim) =>
      set(({ claims }) => ({
        claims: claims.some(({ orderId }) => orderId === claim.orderId)
          ? claims
          : [...claims, claim],
      })),
    remove: (gone) =>
      set(({ claims }) => ({ claims: claims.filter(({ orderId }) => orderId !== gone) })),
  }),
);

export const claimsOf = (
  claims: readonly RewardClaim[],
  { networkMode, address }: EarnAddress,
): RewardClaim[] =>
  claims.filter(
    (claim) => claim.networkMode === networkMode && isSameAddress(claim.address, address),
  );
