// What the mining pool stores: its users, their profiles, and what each profile's miners earned.
import { createHash, randomBytes, randomUUID } from "node:crypto";
import type { ServiceContext } from "../service";

type Worker = { name: string; ip: string; hashrate: string; since: number };

type Range = {
  id: number;
  startHeight: number;
  endHeight: number;
  at: number;
  /** In base units. */
  reward: number;
  shares: number;
  allShares: number;
};

type Payout = {
  id: number;
  blockHeight: number;
  amount: number;
  at: number;
  txid: string;
  /** Only set for payouts that a test made up. The status of the others comes from the chain. */
  status?: string;
};

export type Profile = {
  id: string;
  owner: string;
  name: string;
  description: string;
  walletAddress: string;
  username: string;
  password: string;
  /** In base units, since the profile was created. */
  mined: number;
  redeemed: number;
  /** Newest first. */
  ranges: Range[];
  payouts: Payout[];
  workers: Worker[];
  nextRangeAt: number;
  nextPayoutAt: number;
};

/**
 * `until` is in milliseconds since the epoch, and a ticket still counts in that very millisecond.
 * `email` is the key of its user in `users`.
 */
type Ticket = { email: string; until: number };

/**
 * Users and codes are keyed by the normalized e-mail, tickets by the token itself.
 */
export type MiningState = {
  users: Record<string, { id: string; email: string; lock: string }>;
  codes: Record<string, { code: string; until: number }>;
  accessTokens: Record<string, Ticket>;
  refreshTokens: Record<string, Ticket>;
  profiles: Profile[];
  isHeld: boolean;
};

export const RANGE_MS = 10_000;
/**
 * Two range periods: 20,000 / 10,000 = 2.
 */
const FIRST_PAYOUT_MS = 20_000;
export const PAYOUT_MS = 300_000;
/** Limits what is stored, since a network can run for weeks. */
const MAX_ROWS = 2000;
const BLOCKS_IN_RANGE = 100;

export const createMiningState = ({ keep }: Pick<ServiceContext, "keep">) =>
  keep<MiningState>("miningPool", () => ({
    users: {},
    codes: {},
    accessTokens: {},
    refreshTokens: {},
    profiles: [],
    isHeld: false,
  }));

/** Users' passwords are stored only as hashes. */
export const hashPassword = (email: string, password: string): string =>
  createHash("sha256").update(`${email}\n${password}`).digest("hex");

/**
 * The third column is how long a worker has been online in milliseconds: 90,061,000 is one day,
 * one hour, one minute and one second.
 */
export const threeWorkers = (username: string, now = Date.now()): Worker[] =>
  [
    ["north", "1.21 TH/s", 90_061_000],
    ["south", "1.18 TH/s", 3_600_000],
    ["attic", "84.5 GH/s", 754_000],
  ].map(([name, hashrate, online], index) => ({
    name: `${username}.${name}`,
    ip: `192.168.1.${21 + index}`,
    hashrate: String(hashrate),
    since: now - Number(online),
  }));

export function newProfile(
  owner: string,
  form: Pick<Profile, "name" | "description" | "walletAddress">,
): Profile {
  const username = `torvik_${randomBytes(4).toString("hex")}`;
  const now = Date.now();
  // The form is spread first, so a stray `id`, `owner` or `mined` in it can't replace the values
  // set here.
  return {
    ...form,
    id: randomUUID(),
    owner,
    username,
    password: randomBytes(9).toString("base64url"),
    mined: 0,
    redeemed: 0,
    ranges: [],
    payouts: [],
    workers: threeWorkers(username, now),
    nextRangeAt: now + RANGE_MS,
    nextPayoutAt: now + FIRST_PAYOUT_MS,
  };
}

export function closeRange(profile: Profile, at = Date.now()): void {
  // Rows are newest first and trimmed at the old end, so the first row holds the highest id, and
  // numbering goes on after trimming.
  const id = (profile.ranges[0]?.id ?? 0) + 1;
  // Ranges join without gaps: id 1 covers blocks 120,001 to 120,100, and id 2 starts at 120,101.
  const endHeight = 120_000 + id * BLOCKS_IN_RANGE;
  // With three workers, id 1 gives 3 * 40 + 1 = 121 shares and a reward of 1,512,500. The
  // remainder makes the values vary and repeats every 17 ranges.
  const shares = profile.workers.length * 40 + (id % 17);
  const reward = shares * 12_500;
  profile.ranges.unshift({
    id,
    startHeight: endHeight - BLOCKS_IN_RANGE + 1,
    endHeight,
    at,
    reward,
    shares,
    allShares: 24_000,
  });
  // `Math.min` matters, because setting a greater length would pad a short list with empty slots.
  profile.ranges.length = Math.min(profile.ranges.length, MAX_ROWS);
  // A running total, not a sum over `ranges`, so it keeps the rewards of rows that were trimmed.
  profile.mined += reward;
}

export function addPayout(profile: Profile, payout: Omit<Payout, "id">): void {
  // The id comes last so that it wins over one in `payout`. The first payout gets 1.
  profile.payouts.unshift({ ...payout, id: (profile.payouts[0]?.id ?? 0) + 1 });
  profile.payouts.length = Math.min(profile.payouts.length, MAX_ROWS);
  profile.redeemed += payout.amount;
}
