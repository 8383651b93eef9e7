// What has been wrapped for a stake and not been staked: when a stake fails after its wrap, the next one takes it up.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { listOf, record, text, textLike } from "@/base/answers/readers";
import { createPersistedStore } from "@/base/storage/persistedStore";
import type { EarnAddress } from "../write/writeNote";

type Entry = {
  networkMode: string;
  address: string;
  /** In base units. */
  amount: string;
  /** The newest transactions that are in the amount: each counts once. */
  counted: string[];
};
type State = {
  entries: Entry[];
  /** Never less than nothing. */
  add: (owner: EarnAddress, amount: bigint, hash: string) => void;
};

const readEntries = listOf(
  record({ networkMode: text, address: text, amount: textLike(/^\d+$/), counted: listOf(text) }),
);
const MOST_COUNTED = 10;

const isOf =
  ({ networkMode, address }: EarnAddress) =>
  (entry: Entry) =>
    entry.networkMode === networkMode && isSameAddress(entry.address, address);

export const useWrappedCoinStore = createPersistedStore<State, Pick<State, "entries">>(
  {
    name: "wrapped-vexa-store",
    saved: ({ entries }) => ({ entries }),
    restore: ({ entries }) => ({ entries: readEntries(entries) ?? [] }),
  },
  (set) => ({
    entries: [],
    add: ({ networkMode, address }, amount, hash) =>
      set(({ entries }) => {
        const is = isOf({ networkMode, address });
        const { amount: before = "0", counted = [] } = entries.find(is) ?? {};
        if (counted.includes(hash)) return { entries };
        const sum = BigInt(before) + amount;
        const next = {
          networkMode,
          address,
          amount: String(sum > 0n ? sum : 0n),
          counted: [hash, ...counted].slice(0, MOST_COUNTED),
        };
        return { entries: [next, ...entries.filter((entry) => !is(entry))] };
      }),
  }),
);

export const wrappedFor = (owner: EarnAddress): bigint =>
  BigInt(useWrappedCoinStore.getState().entries.find(isOf(owner))?.amount ?? 0);
