// The weather of the local network: what real services do every day without being asked. It is drawn from a seed, so
// that a day can be lived through again. Without one the network is calm.
import { createHash } from "node:crypto";

/** What becomes of one answer; a planned fault has the same words. */
export type WeatherFault = {
  /** In ms. */
  delay: number;
  status?: number;
  body?: string;
  after?: boolean;
  drop?: boolean;
};

const FAILURE_ODDS = 30;
const PAGE = "<!doctype html><title>Sign in to this network</title>";
/** Each before the service has done its work, and after it. */
const FAILURES: Omit<WeatherFault, "delay">[] = [
  { status: 503 },
  { status: 503, after: true },
  { body: PAGE },
  { body: PAGE, after: true },
  { status: 503, drop: true },
  { drop: true },
];

const MOVE_MS = 30_000;
/** How long a service stands by a price that it has told: nobody can sign faster than it moves. */
const PRICE_VALID_MS = 120_000;

type Day = {
  seed: number;
  began: number;
  /** By kind: how many calls there were, and how many of the last ones have failed in a row. */
  met: Map<string, { calls: number; failed: number }>;
};

/** Numbers from 0 to 1, always the same for the same words. */
export function seededRandom(...parts: (string | number)[]): [number, number, number, number] {
  const bytes = createHash("sha256").update(parts.join("|")).digest();
  const numberAt = (index: number) => bytes.readUInt32BE(4 * index) / 2 ** 32;
  return [numberAt(0), numberAt(1), numberAt(2), numberAt(3)];
}

export function createWeather() {
  let day: Day | undefined;
  let endedAt = -Infinity;
  const quotedPrices = new Map<string, { price: bigint; at: number }[]>();
  const recentPrices = (what: string) =>
    (quotedPrices.get(what) ?? []).filter(({ at }) => Date.now() - at < PRICE_VALID_MS);
  return {
    begin(seed: number): void {
      day = { seed, began: Date.now(), met: new Map() };
    },
    end(): void {
      if (day) endedAt = Date.now();
      day = undefined;
    },
    /** For the next call of this kind. Calls of other kinds change nothing about it. */
    nextFault(kind: string): WeatherFault | undefined {
      if (!day) return undefined;
      const { calls, failed } = day.met.get(kind) ?? { calls: 0, failed: 0 };
      const [slow, part, unlucky, how] = seededRandom(day.seed, kind, calls);
      const delay = Math.round(slow < 1 / FAILURE_ODDS ? 6000 + 4000 * part : 1000 * part);
      // Whoever tries a third time gets his answer: a day on which nothing works shows no fault of the wallet's.
      const fails = failed < 2 && unlucky < 1 / FAILURE_ODDS;
      day.met.set(kind, { calls: calls + 1, failed: fails ? failed + 1 : 0 });
      return { delay, ...(fails && FAILURES[Math.floor(how * FAILURES.length)]) };
    },
    /** What a price is at this moment, in usual ones: up to this share more or less than 1, and soon another one. */
    level(what: string, share: number): number {
      if (!day) return 1;
      const [part] = seededRandom(day.seed, what, Math.floor((Date.now() - day.began) / MOVE_MS));
      return 1 + share * (2 * part - 1);
    },
    /**
     * An EVM chain's for its next block: an eighth more or less than the last one's at most. At the end of a day it
     * stays as it is, since a leap would shut out what has just been signed.
     */
    baseFee(chain: string, last: bigint, usual: bigint): bigint {
      if (!day) return last;
      const [part] = seededRandom(day.seed, chain, Math.floor((Date.now() - day.began) / 1000));
      const next = (last * BigInt(Math.round(875 + 250 * part))) / 1000n;
      const [least, most] = [usual / 2n, usual * 2n];
      return next < least ? least : next > most ? most : next;
    },
    /** Notes what a service tells of its price. */
    recordPrice(what: string, price: bigint): bigint {
      quotedPrices.set(what, [...recentPrices(what), { price, at: Date.now() }]);
      return price;
    },
    /** What the service takes when it asks this much now. */
    lowest(what: string, price: bigint): bigint {
      if (!day && Date.now() - endedAt >= PRICE_VALID_MS) return price;
      return recentPrices(what).reduce((low, one) => (one.price < low ? one.price : low), price);
    },
  };
}

export type Weather = ReturnType<typeof createWeather>;
