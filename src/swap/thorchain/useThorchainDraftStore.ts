// An order that is being made carries a key of the wallet's own. Whoever asks again because no answer came asks with
// the same key, and so gets the same order, not a second one. Once an order has been made, the next one has a new key.
import { flag, record, text, type Infer } from "@/base/validation/schemas";
import { entryOf, validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { randomUuid } from "@/base/encoding/randomUuid";
import { createPersistedStore } from "@/base/storage/persistedStore";

const draftSchema = record(
  { clientKey: text, kind: text, coinChain: text },
  {
    /** Of the order that was made with this key. */
    orderId: text,
    /** The network fee of the token that pays the order is paid in the token. */
    useNvtGas: flag,
  },
);
export type ThorchainDraft = Infer<typeof draftSchema>;

type Drafts = {
  drafts: ByName<ThorchainDraft>;
  /** The draft that waits for its order; a new one where there is none. */
  ensureDraft: (key: string, kind: string, coinChain: string) => ThorchainDraft;
  rememberOrder: (key: string, orderId: string) => void;
  rememberGasless: (key: string, useNvtGas: boolean) => void;
  clearDraft: (key: string) => void;
};

/** `address`: the account's short address. */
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
