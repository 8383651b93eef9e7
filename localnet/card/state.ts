// What the card service stores, separately for each network. Amounts are in cents, of dollars or of the dollar token.
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";

export type Issuer = "tevau" | "dezivu";

export type Settings = {
  /** Dollars per token. */
  rate: number;
  decimals: number;
  leastTopup: number;
  /** In percent. */
  topupFee: number;
  leastWithdrawal: number;
  withdrawalFee: number;
  tevauFee: number;
  dezivuFee: number;
  dezivuDeposit: number;
  mostCards: number;
  /** The pause between two steps, in ms. */
  pause: number;
  /** Stops all progress. */
  isHeld: boolean;
};

export type Check = { status: string; reason?: string; document?: string; mobile?: string };

export type Card = {
  id: string;
  provider: Issuer;
  status: "PENDING" | "ACTIVE" | "FROZEN" | "CLOSED";
  number: string;
  cvc: string;
  expiry: string;
  holder: string;
  balance: number;
  /** The balance that the list of cards shows until the wallet requests the current one. */
  known: number;
  knownAt: number;
  freezeReason?: string;
  frozenBy?: string;
  declines: number;
};

export type Application = {
  id: string;
  provider: Issuer;
  status: string;
  reason: string;
  reference: string;
  balance: number;
};

/** A payment for a card or a top-up. Each has its own deposit address. */
export type Intent = {
  id: string;
  kind: "apply" | "topup";
  cardId?: string;
  address: string;
  refundTo: string;
  /** The expected deposit. */
  tokens: number;
  depositUsd: number;
  status: number;
  isDetected: boolean;
  fundedAt?: number;
  failReason?: string;
  createdAt: number;
  expiresAt: number;
  /** Txids of the deposits that were credited or sent back. */
  settled: string[];
  reference?: string;
};

export type Withdrawal = {
  id: string;
  cardId: string;
  transactionId: string;
  amount: number;
  payout: number;
  to: string;
  status: number;
  failReason?: string;
  txid?: string;
};

/** In the format of the service's responses. */
export type CardTransaction = {
  id: string;
  card_id: string;
  type: string;
  status: string;
  occurred_at: string;
  amount: string;
  [member: string]: unknown;
};

export type Purchase = {
  id: string;
  cardId: string;
  merchant: string;
  amount: number;
  /** How the user must confirm the purchase, if at all. */
  proof: "none" | "otp" | "approve";
  code: string;
  createdAt: number;
  expiresAt: number;
  state: "waiting" | "paid" | "declined";
  why?: string;
};

type Message = {
  id: string;
  type: number;
  title: string;
  content: string;
  created_at: string;
};

export type User = {
  /** In lowercase. */
  email: string;
  provider: Issuer;
  hasCardholder: boolean;
  checks: Record<Issuer, Check>;
  scan?: { token: string; expiresAt: number };
  waitlist?: { residence: string; nationality: string };
  cards: Card[];
  applications: Application[];
  intents: Intent[];
  withdrawals: Withdrawal[];
  /** Newest first. */
  transactions: CardTransaction[];
  purchases: Purchase[];
  messages: Message[];
  /** The first response to each idempotency key. */
  done: Record<string, unknown>;
  devices: string[];
};

type Ticket = { email: string; until: number };

export type CardState = {
  settings: Settings;
  users: Record<string, User>;
  codes: Record<string, { code: string; until: number; sentAt: number }>;
  accessTokens: Record<string, Ticket>;
  refreshTokens: Record<string, Ticket>;
  /** How many of the next identity checks are rejected because the service is busy. */
  busy: number;
  /** How many of the next top-ups or withdrawals fail. */
  failing: { topup: number; withdrawal: number };
};

const DEFAULT_SETTINGS: Settings = {
  rate: 1,
  decimals: 2,
  leastTopup: 1000,
  topupFee: 1,
  leastWithdrawal: 500,
  withdrawalFee: 50,
  tevauFee: 500,
  dezivuFee: 0,
  dezivuDeposit: 2000,
  mostCards: 3,
  pause: 1000,
  isHeld: false,
};

const newState = (): CardState => ({
  settings: DEFAULT_SETTINGS,
  users: {},
  codes: {},
  accessTokens: {},
  refreshTokens: {},
  busy: 0,
  failing: { topup: 0, withdrawal: 0 },
});

export const networks: readonly Network[] = ["main", "test"];
export type CardStates = ReturnType<typeof createCardStates>;

export function createCardStates({ keep }: Pick<ServiceContext, "keep">) {
  const states = {
    main: keep<CardState>("card-main", newState),
    test: keep<CardState>("card-test", newState),
  };
  return {
    of: (network: Network): CardState => states[network].value,
    /** Saves what was changed in place. */
    save: (network: Network) => states[network].set(states[network].value),
  };
}

export const newUser = (email: string): User => ({
  email,
  provider: email.includes("dezivu") ? "dezivu" : "tevau",
  hasCardholder: false,
  checks: { tevau: { status: "not_submitted" }, dezivu: { status: "not_submitted" } },
  cards: [],
  applications: [],
  intents: [],
  withdrawals: [],
  transactions: [],
  purchases: [],
  messages: [],
  done: {},
  devices: [],
});

export const money = (cents: number): string => (cents / 100).toFixed(2);
export const iso = (time: number): string => new Date(time).toISOString();

/** In cents, from a number or a decimal string. Undefined if it's neither. */
export function centsOf(value: unknown): number | undefined {
  const text = typeof value === "string" ? value.trim() : JSON.stringify(value ?? "");
  return /^\d+(\.\d+)?$/.test(text) ? Math.round(Number(text) * 100) : undefined;
}

/** The price in tokens of a dollar amount, rounded up. Subtracting 1e-6 keeps 20.000000001 from becoming 20.01. */
export const tokensFor = (usd: number, { rate }: Settings): number => Math.ceil(usd / rate - 1e-6);
