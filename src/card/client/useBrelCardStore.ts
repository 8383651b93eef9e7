import {
  filledText,
  flag,
  listOf,
  mapOf,
  number,
  record,
  textLike,
  type Schema,
} from "@/base/answers/readers";
import { fieldsOf } from "@/base/answers/fieldsOf";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { cardStorage, cardSession, type BrelCardSession } from "./cardSession";

/**
 * A deposit that the user has sent to the service, written before it leaves the device: it alone keeps him from paying
 * a second time when the answer is lost.
 */
export type BrelFundingRecord = {
  intentId: string;
  /** Of the token, as sent. */
  subUnits: string;
  /** When, in ms. */
  at: number;
  /** When the service was told; for remittances only. */
  notifiedAt?: number;
  txid?: string;
  /** The short address of the account that has paid. */
  accountAddress?: string;
  /** Nobody knows yet whether it has reached the chain. */
  isOpen?: boolean;
  /** The one whose place this one took, and those whose outcome was open then; newest first. */
  earlier?: Omit<BrelFundingRecord, "earlier">[];
};

/** The remittance that is being paid. */
export type BrelRemitPendingIntent = {
  intentId: string;
  depositAddress: string;
  /** In tokens. */
  amountTovi: string;
  expiresAt: string;
  createdAt: number;
};

const needed = { intentId: filledText, subUnits: textLike(/^\d+$/), at: number };
const more = { notifiedAt: number, txid: filledText, accountAddress: filledText, isOpen: flag };
const funding: Schema<BrelFundingRecord> = record(needed, {
  ...more,
  earlier: listOf(record(needed, more)),
});
const pendingIntent: Schema<BrelRemitPendingIntent> = record({
  intentId: filledText,
  depositAddress: filledText,
  amountTovi: filledText,
  expiresAt: filledText,
  createdAt: number,
});

type Saved = {
  session?: BrelCardSession;
  /** By e-mail and service: the user has read what comes. */
  dezivuSetupAcked: Partial<Record<string, true>>;
  applyFunding?: BrelFundingRecord;
  remitFunding?: BrelFundingRecord;
  remitPendingIntent?: BrelRemitPendingIntent;
};

type Actions = {
  setSession(session: BrelCardSession): void;
  clearSession(): void;
  /** New tokens of the same login; nothing when nobody is signed in. */
  setTokens(accessToken: string, refreshToken: string): void;
  ackDezivuSetup(key: string): void;
  /** Without a record there is none any more. */
  setApplyFunding(record?: BrelFundingRecord): void;
  setRemitFunding(record?: BrelFundingRecord): void;
  markRemitFundingNotified(): void;
  setRemitPendingIntent(record: BrelRemitPendingIntent): void;
  clearRemitPendingIntent(): void;
};

export const useBrelCardStore = createPersistedStore<Saved & Actions, Saved>(
  {
    name: "brel-card-storage",
    backEnd: cardStorage(),
    saved: ({ session, dezivuSetupAcked, applyFunding, remitFunding, remitPendingIntent }) => ({
      session,
      dezivuSetupAcked,
      applyFunding,
      remitFunding,
      remitPendingIntent,
    }),
    restore: (saved) => {
      const fields = fieldsOf(saved);
      return {
        session: cardSession(fields.session),
        dezivuSetupAcked: (mapOf(flag)(fields.dezivuSetupAcked) ?? {}) as Saved["dezivuSetupAcked"],
        applyFunding: funding(fields.applyFunding),
        remitFunding: funding(fields.remitFunding),
        remitPendingIntent: pendingIntent(fields.remitPendingIntent),
      };
    },
  },
  (set) => ({
    dezivuSetupAcked: {},
    setSession: (session) => set({ session: { ...session } }),
    clearSession: () => set({ session: undefined }),
    setTokens: (accessToken, refreshToken) =>
      set(({ session }) => (session ? { session: { ...session, accessToken, refreshToken } } : {})),
    ackDezivuSetup: (key) =>
      set((state) => ({ dezivuSetupAcked: { ...state.dezivuSetupAcked, [key]: true } })),
    setApplyFunding: (applyFunding) => set({ applyFunding }),
    setRemitFunding: (remitFunding) => set({ remitFunding }),
    markRemitFundingNotified: () =>
      set(({ remitFunding }) =>
        remitFunding ? { remitFunding: { ...remitFunding, notifiedAt: Date.now() } } : {},
      ),
    setRemitPendingIntent: (remitPendingIntent) => set({ remitPendingIntent }),
    clearRemitPendingIntent: () => set({ remitPendingIntent: undefined }),
  }),
);
