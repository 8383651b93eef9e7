// What the card service stores about remittances, separately for each network. Token amounts are in cents.
import type { Network } from "../../mainOrTest";
import type { ServiceContext } from "../../service";
import { networks } from "../state";
import { DEFAULT_CORRIDORS, DEFAULT_FIELDS, type Corridor, type Field } from "./corridors";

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

/** A remittance that is paid by a deposit to `address`. */
export type RemitIntent = {
  id: string;
  address: string;
  refundTo: string;
  corridor: string;
  payeeId?: string;
  fields: Values;
  receiverGets: string;
  rate: number;
  /** The expected deposit, including the fee. */
  tokens: number;
  fee: number;
  status: number;
  isDetected: boolean;
  fundedAt?: number;
  failReason?: string;
  createdAt: number;
  expiresAt: number;
  /** Txids of the deposits that were already processed. */
  deposits: string[];
  payoutId?: string;
};

export type InfoRequest = {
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
  /** The final status. */
  end: string;
  /** Steps left until the final status. */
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
  requests: InfoRequest[];
};

export type RemitUser = {
  sender?: { fields: Values; updatedAt: number; idExpiresAt?: string };
  payees: Payee[];
  intents: RemitIntent[];
  /** Newest first. */
  payouts: Payout[];
  /** IDs of the documents that the user sent. */
  files: string[];
  /** Deposits that didn't start a payout, and the money of failed payouts. */
  balance: number;
};

export type RemitState = {
  isEnabled: boolean;
  /** Rejects all calls with 503. */
  isDown: boolean;
  /** How long an intent waits for its deposit, in ms. */
  life: number;
  corridors: Corridor[];
  fields: Field[];
  users: Record<string, RemitUser>;
};

const newState = (): RemitState => ({
  isEnabled: true,
  isDown: false,
  life: 30 * 60_000,
  corridors: DEFAULT_CORRIDORS,
  fields: DEFAULT_FIELDS,
  users: {},
});

export type RemitStates = ReturnType<typeof createRemitStates>;

export function createRemitStates({ keep }: Pick<ServiceContext, "keep">) {
  const [main, test] = networks.map((name) => keep<RemitState>(`card-remit-${name}`, newState));
  const states = { main: main!, test: test! };
  return {
    of: (network: Network): RemitState => states[network].value,
    /** Saves what was changed in place. */
    save: (network: Network) => states[network].set(states[network].value),
  };
}

export const remitUser = ({ users }: RemitState, email: string): RemitUser =>
  (users[email] ??= { payees: [], intents: [], payouts: [], files: [], balance: 0 });
