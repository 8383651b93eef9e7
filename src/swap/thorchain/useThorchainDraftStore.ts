// Each order is created with a client key, which the wallet generates. If the response is lost, the retry uses the same
// key, so that the relay returns the same order instead of creating a second one. The next order gets a new key.
import { flag, record, text, type Infer } from "@/base/validation/schemas";
import { entryOf, validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { randomUuid } from "@/base/encoding/randomUuid";
import { createPersistedStore } from "@/base/storage/persistedStore";

const draftSchema = record(
  { clientKey: text, kind: text, coinChain: text },
  {
    /** The order that was created with this key. */
    orderId: text,
    /** The network fee of the order's token payment is paid in the token, not in KELV. */
    useNvtGas: flag,
  },
);
export type ThorchainDraft = Infer<typeof draftSchema>;

type Drafts = {
  drafts: ByName<ThorchainDraft>;
  /** Returns the draft that has no order yet, or creates one. */
  ensureDraft: (key: string, kind: string, coinChain: string) => ThorchainDraft;
  rememberOrder: (key: string, orderId: string) => void;
  rememberGasless: (key: string, useNvtGas: boolean) => void;
  clearDraft: (key: string) => void;
};

/** `address` is the account's short address. */
export const thorchainDraftKey = (
  networkMode: string,
  address: string,
  kind: string,
  coinChain: string,
): string => JSON.stringify([networkMode, address, kind, coinChain]);

export const useThorchainDraftStore = createPersistedStore<Drafts, Pick<Drafts, "drafts">>(
  {
    name: "thorchain-draft",
    saved: ({ drafts }) => ({ drafts }),
    restore: ({ drafts }) => ({
      drafts: Object.fromEntries(
        Object.entries(validEntries(drafts))
          .map(([key, draft]) => [key, draftSchema(draft)] as const)
          .filter((entry): entry is [string, ThorchainDraft] => entry[1] !== undefined),
      ),
    }),
  },
  (set, get) => {
    const change = (key: string, members: Partial<ThorchainDraft>) => {
      const draft = entryOf(get().drafts, key);
      if (draft) set(({ drafts }) => ({ drafts: { ...drafts, [key]: { ...draft, ...members } } }));
    };
    return {
      drafts: {},
      ensureDraft: (key, kind, coinChain) => {
        const known = entryOf(get().drafts, key);
        const isReusable = known?.kind === kind && known.coinChain === coinChain && !known.orderId;
        if (isReusable) return known;
        const draft = { clientKey: randomUuid(), kind, coinChain };
        set(({ drafts }) => ({ drafts: { ...drafts, [key]: draft } }));
        return draft;
      },
      rememberOrder: (key, orderId) => change(key, { orderId }),
      rememberGasless: (key, useNvtGas) => change(key, { useNvtGas }),
      clearDraft: (key) => set(({ drafts }) => ({ drafts: withoutEntry(drafts, key) })),
    };
  },
);
