// What the card service keeps of the money that it pays out abroad, for each network its own. Tokens are in cents.
import type { Network } from "../../mainOrTest";
import type { Desk } from "../../service";
import { networks } from "../book";
import { FIRST_CORRIDORS, FIRST_FIELDS, type Corridor, type Field } from "./offers";

export type Values = Record<string, string>;

export type Payee = {
  id: string;
  label: string;
  fields: Values;
  updatedAt: number;
  usedAt?: number;
};

export const OPEN = 1;
export const SENT = 2;
export const EXPIRED = 3;
export const SUPERSEDED = 4;

/** A remittance that waits for its deposit. */
export type RemitIntent = {
  id: string;
  address: string;
  refundTo: string;
  corridor: string;
  payeeId?: string;
  fields: Values;
  receiverGets: string;
  rate: number;
  /** What has to come, and how much of it is the fee. */
  tokens: number;
  fee: number;
  status: number;
  isDetected: boolean;
  fundedAt?: number;
  failReason?: string;
  createdAt: number;
  expiresAt: number;
  /** Transfers that have been judged. */
  deposits: string[];
  payoutId?: string;
};

export type Request = {
  id: string;
  status: string;
  reason: string;
  party: string;
  field?: Field;
  answer?: string;
};

export type Payout = {
  id: string;
  status: string;
  /** Where it is going to end. */
  end: string;
  /** Steps until then. */
  left: number;
  currency: string;
  receiverGets: string;
  tokens: number;
  fee: number;
  rate: number;
  reference: string;
  providerReference: string;
  bySupport: boolean;
  createdAt: number;
  updatedAt: number;
  requests: Request[];
};

export type RemitUser = {
  sender?: { fields: Values; updatedAt: number; idExpiresAt?: string };
  payees: Payee[];
  intents: RemitIntent[];
  /** Newest first. */
  payouts: Payout[];
  /** Documents that were sent. */
  files: string[];
  /** What came without starting a remittance, or was given back. */
  balance: number;
};

export type RemitBook = {
  isEnabled: boolean;
  /** All calls are answered with 503. */
  isDown: boolean;
  /** How long a request waits for its deposit, in ms. */
  life: number;
  corridors: Corridor[];
  fields: Field[];
  users: Record<string, RemitUser>;
};

const newBook = (): RemitBook => ({
  isEnabled: true,
  isDown: false,
  life: 30 * 60_000,
  corridors: FIRST_CORRIDORS,
  fields: FIRST_FIELDS,
  users: {},
});

export type RemitBooks = ReturnType<typeof openRemitBooks>;

export function openRemitBooks({ keep }: Pick<Desk, "keep">) {
  const [main, test] = networks.map((name) => keep<RemitBook>(`card-remit-${name}`, newBook));
  const books = { main: main!, test: test! };
  return {
    of: (network: Network): RemitBook => books[network].value,
    /** Writes what was changed in place. */
    save: (network: Network) => books[network].set(books[network].value),
  };
}

export const remitUser = ({ users }: RemitBook, email: string): RemitUser =>
  (users[email] ??= { payees: [], intents: [], payouts: [], files: [], balance: 0 });
