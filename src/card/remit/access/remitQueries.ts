// Every question that the screens of remittance ask the service. The answers of two users, or of two networks, never
// mix: whose they are stands at the end of their keys.
import { BREL_CARD, refreshBrel, useBrelQuery } from "../../client/cardQueries";
import { useBrelCardBaseURL } from "../../client/cardClient";
import {
  brelRemitBankCities,
  brelRemitBeneficiaries,
  brelRemitBeneficiary,
  brelRemitBeneficiaryFields,
  brelRemitCorridors,
  brelRemitIntent,
  brelRemitIntents,
  brelRemitPayout,
  brelRemitPayouts,
  brelRemitQuote,
  brelRemitSender,
  brelRemitSenderFields,
  brelRemitSendForm,
  brelRemitSettings,
  REMIT_INTENT_PENDING,
  type BrelRemitCorridorRecord,
} from "../../client/remitCalls";
import { useBrelCardStore } from "../../client/useBrelCardStore";
import { corridorKey } from "../send/sendFormFields";

/** Without the beginning that all share, and without whose it is. */
type RemitQuery<T> = {
  key: readonly [name: string, ...args: unknown[]];
  read: () => Promise<T>;
  staleTime?: number;
  retry?: false;
};

const defineQuery = <T>(query: RemitQuery<T>) => query;

type PayoutPage = { status?: string; page: number; page_size: number };

export const remitQueries = {
  settings: defineQuery({ key: ["settings"], read: brelRemitSettings, staleTime: 60_000 }),
  corridors: defineQuery({ key: ["corridors"], read: brelRemitCorridors, staleTime: 300_000 }),
  sender: defineQuery({ key: ["sender"], read: brelRemitSender, retry: false }),
  senderFields: defineQuery({
    key: ["senderFields"],
    read: brelRemitSenderFields,
    staleTime: 600_000,
  }),
  payees: defineQuery({ key: ["payees"], read: brelRemitBeneficiaries }),
  payeeFields: defineQuery({
    key: ["payeeFields"],
    read: brelRemitBeneficiaryFields,
    staleTime: 600_000,
  }),
  /** The first one is open. */
  intents: defineQuery({ key: ["intents"], read: () => brelRemitIntents([REMIT_INTENT_PENDING]) }),
  payee: (id: string) => defineQuery({ key: ["payee", id], read: () => brelRemitBeneficiary(id) }),
  intent: (id: string) => defineQuery({ key: ["intent", id], read: () => brelRemitIntent(id) }),
  payout: (id: string) => defineQuery({ key: ["payout", id], read: () => brelRemitPayout(id) }),
  payouts: (page: PayoutPage) =>
    defineQuery({ key: ["payouts", page], read: () => brelRemitPayouts(page) }),
  sendForm: (corridor: BrelRemitCorridorRecord, payeeId: string) =>
    defineQuery({
      key: ["sendForm", corridorKey(corridor), payeeId],
      read: () => brelRemitSendForm(corridor, payeeId),
    }),
  quote: (corridor: BrelRemitCorridorRecord, amount: string) =>
    defineQuery({
      key: ["quote", corridorKey(corridor), amount],
      read: () => brelRemitQuote({ ...corridor, receiver_amount: amount }),
      staleTime: 30_000,
      retry: false,
    }),
  bankCities: (corridor: BrelRemitCorridorRecord, state: string) =>
    defineQuery({
      key: ["bankCities", corridorKey(corridor), state],
      read: () => brelRemitBankCities(corridor, state),
      staleTime: 600_000,
    }),
};

/** Whose answers are shown, and whether the service knows who asks. */
export function useRemitQueryScope() {
  const session = useBrelCardStore((state) => state.session);
  const baseUrl = useBrelCardBaseURL();
  const sessionKey = session?.email;
  const ownKey = (key: readonly unknown[]) => ["remit", ...key, sessionKey, baseUrl];
  return {
    sessionKey,
    baseUrl,
    credentialed: session !== undefined && session.baseUrl === baseUrl,
    /** Below the card's own root, as `useBrelQuery` takes it. */
    ownKey,
    key: (name: string, ...args: unknown[]) => [BREL_CARD, ...ownKey([name, ...args])],
  };
}

type Options<T> = Pick<Parameters<typeof useBrelQuery<T>>[0], "enabled" | "isActive" | "every"> & {
  /** What was answered before stays in view until the next question has its answer. */
  keepsLast?: boolean;
  /** The service answers it to everybody. */
  isOpenToAll?: boolean;
};

/** Waits until somebody is signed in. */
export function useRemitQuery<T>(
  { key, ...query }: RemitQuery<T>,
  { enabled = true, isOpenToAll = false, keepsLast = false, ...options }: Options<T> = {},
) {
  const { credentialed, sessionKey, baseUrl, ownKey } = useRemitQueryScope();
  return useBrelQuery({
    ...query,
    ...options,
    key: ownKey(key),
    enabled: enabled && (isOpenToAll || credentialed),
    keepsLast: (last) =>
      keepsLast && last.at(-1) === baseUrl && (isOpenToAll || last.at(-2) === sessionKey),
  });
}

/** Asks again for all answers whose keys begin so, whoever's they are. */
export const refreshRemit = (...key: readonly unknown[]): Promise<void> =>
  refreshBrel("remit", ...key);
