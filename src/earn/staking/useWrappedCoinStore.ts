// VEXA that was wrapped for a stake but not staked. If staking fails after the wrapping, the next stake uses it.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { listOf, record, text, textMatching } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";
import type { EarnAddress } from "../write/writeNote";

type Entry = {
  networkMode: string;
  address: string;
  /** In base units. */
  amount: string;
  /** The latest transactions included in `amount`. Each counts only once. */
  counted: string[];
};
type State = {
  entries: Entry[];
  /** `amount` is negative for what was staked. The total never drops below zero. */
  add: (owner: EarnAddress, amount: bigint, hash: string) => void;
};

const entriesSchema = listOf(
  record({
    networkMode: text,
    address: text,
    amount: textMatching(/^\d+$/),
    counted: listOf(text),
  }),
);
const MAX_COUNTED_HASHES = 10;

const isOwnedBy =
  ({ networkMode, address }: EarnAddress) =>
  (entry: Entry) =>
    entry.networkMode === networkMode && isSameAddress(entry.address, address);

export const useWrappedCoinStore = createPersistedStore<State, Pick<State, "entries">>(
  {
    name: "wrapped-vexa-store",
    saved: ({ entries }) => ({ entries }),
    restore: ({ entries }) => ({ entries: entriesSchema(entries) ?? [] }),
  },
  (set) => ({
    entries: [],
    add: ({ networkMode, address }, amount, hash) =>
      set(({ entries }) => {
        const isOwn = isOwnedBy({ networkMode, address });
        const { amount: before = "0", counted = [] } = entries.find(isOwn) ?? {};
        if (counted.includes(hash)) return { entries };
        const sum = BigInt(before) + amount;
        const next = {
          networkMode,
          address,
          amount: String(sum > 0n ? sum : 0n),
          counted: [hash, ...counted].slice(0, MAX_COUNTED_HASHES),
        };
        return { entries: [next, ...entries.filter((entry) => !isOwn(entry))] };
      }),
  }),
);

export const wrappedAmountOf = (owner: EarnAddress): bigint =>
  BigInt(useWrappedCoinStore.getState().entries.find(isOwnedBy(owner))?.amount ?? 0);
