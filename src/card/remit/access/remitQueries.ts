// The queries of the remittance screens. Their keys end with the user and the service's URL, so that the responses of
// different users or networks never mix.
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

/** `key` leaves out the parts that all queries share. */
type RemitQuery<T> = {
  key: readonly [name: string, ...args: unknown[]];
  read: () => Promise<T>;
  staleTime?: number;
  gcTime?: number;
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
  /** The first one is the user's open remittance. */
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
      // An old form could send the money to the account that the payee had before the user corrected it.
      gcTime: 0,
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

/** Whose data is shown, and whether the user is signed in to the current service. */
export function useRemitQueryScope() {
  const session = useBrelCardStore((state) => state.session);
  const baseUrl = useBrelCardBaseURL();
  const sessionKey = session?.email;
  const ownKey = (key: readonly unknown[]) => ["remit", ...key, sessionKey, baseUrl];
  return {
    sessionKey,
    baseUrl,
    credentialed: session !== undefined && session.baseUrl === baseUrl,
    /** Without the card's root key, which `useBrelQuery` adds. */
    ownKey,
    key: (name: string, ...args: unknown[]) => [BREL_CARD, ...ownKey([name, ...args])],
  };
}

type Options<T> = Pick<
  Parameters<typeof useBrelQuery<T>>[0],
  "enabled" | "isActive" | "pollInterval"
> & {
  /** Keeps showing the previous response until the new one arrives. */
  keepsLast?: boolean;
  /** Also works for users who aren't signed in. */
  isOpenToAll?: boolean;
};

/** Waits until the user is signed in, unless the query is open to all. */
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

/** Like `refreshBrel`, but for the remittance queries of all users. */
export const refreshRemit = (...key: readonly unknown[]): Promise<void> =>
  refreshBrel("remit", ...key);
