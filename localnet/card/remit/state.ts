// What the card service keeps of the money that it pays out abroad, for each network its own. Tokens are in cents.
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
  requests: InfoRequest[];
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

export type RemitState = {
  isEnabled: boolean;
  /** All calls are answered with 503. */
  isDown: boolean;
  /** How long a request waits for its deposit, in ms. */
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
    /** Writes what was changed in place. */
    save: (network: Network) => states[network].set(states[network].value),
  };
}

export const remitUser = ({ users }: RemitState, email: string): RemitUser =>
  (users[email] ??= { payees: [], intents: [], payouts: [], files: [], balance: 0 });
