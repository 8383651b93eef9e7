import {
  nonEmptyText,
  flag,
  listOf,
  mapOf,
  number,
  record,
  textMatching,
  type Schema,
} from "@/base/validation/schemas";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { cardStorage, cardSessionSchema, type BrelCardSession } from "./cardSession";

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

const requiredFields = { intentId: nonEmptyText, subUnits: textMatching(/^\d+$/), at: number };
const optionalFields = {
  notifiedAt: number,
  txid: nonEmptyText,
  accountAddress: nonEmptyText,
  isOpen: flag,
};
const fundingSchema: Schema<BrelFundingRecord> = record(requiredFields, {
  ...optionalFields,
  earlier: listOf(record(requiredFields, optionalFields)),
});
const pendingIntentSchema: Schema<BrelRemitPendingIntent> = record({
  intentId: nonEmptyText,
  depositAddress: nonEmptyText,
  amountTovi: nonEmptyText,
  expiresAt: nonEmptyText,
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
    stateStorage: cardStorage(),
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
        session: cardSessionSchema(fields.session),
        dezivuSetupAcked: (mapOf(flag)(fields.dezivuSetupAcked) ?? {}) as Saved["dezivuSetupAcked"],
        applyFunding: fundingSchema(fields.applyFunding),
        remitFunding: fundingSchema(fields.remitFunding),
        remitPendingIntent: pendingIntentSchema(fields.remitPendingIntent),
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
