// The local network's weather: the delays, failures, and price changes that real services have every day. It's drawn
// from a seed, so that a day can be repeated. Without a seed, the network is calm.
import { createHash } from "node:crypto";

/** What happens to one response. Planned faults have the same fields. */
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
/** Each kind of failure comes in two variants: before the service does its work, and after it. */
const FAILURES: Omit<WeatherFault, "delay">[] = [
  { status: 503 },
  { status: 503, after: true },
  { body: PAGE },
  { body: PAGE, after: true },
  { status: 503, drop: true },
  { drop: true },
];

const MOVE_MS = 30_000;
/** How long a service still accepts a price that it quoted, since no one can sign as fast as prices move. */
const PRICE_VALID_MS = 120_000;

type Day = {
  seed: number;
  began: number;
  /** By kind of call: how many there were, and how many of the latest ones failed in a row. */
  met: Map<string, { calls: number; failed: number }>;
};

/** Numbers from 0 to 1 that are always the same for the same `parts`. */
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
    /** The fault for the next call of this kind. Calls of other kinds don't affect it. */
    nextFault(kind: string): WeatherFault | undefined {
      if (!day) return undefined;
      const { calls, failed } = day.met.get(kind) ?? { calls: 0, failed: 0 };
      const [slow, part, unlucky, how] = seededRandom(day.seed, kind, calls);
      const delay = Math.round(slow < 1 / FAILURE_ODDS ? 6000 + 4000 * part : 1000 * part);
      // Never fail three times in a row: on a day when nothing works, the wallet's own faults wouldn't show.
      const fails = failed < 2 && unlucky < 1 / FAILURE_ODDS;
      day.met.set(kind, { calls: calls + 1, failed: fails ? failed + 1 : 0 });
      return { delay, ...(fails && FAILURES[Math.floor(how * FAILURES.length)]) };
    },
    /**
     * The factor by which a price currently differs from the usual one: at most `share` above or below 1. It changes
     * every `MOVE_MS`.
     */
    level(what: string, share: number): number {
      if (!day) return 1;
      const [part] = seededRandom(day.seed, what, Math.floor((Date.now() - day.began) / MOVE_MS));
      return 1 + share * (2 * part - 1);
    },
    /**
     * An EVM chain's base fee for the next block, at most an eighth above or below the last one. When the weather ends,
     * the fee stays where it is, since a jump would shut out transactions that were just signed.
     */
    baseFee(chain: string, last: bigint, usual: bigint): bigint {
      if (!day) return last;
      const [part] = seededRandom(day.seed, chain, Math.floor((Date.now() - day.began) / 1000));
      const next = (last * BigInt(Math.round(875 + 250 * part))) / 1000n;
      const [least, most] = [usual / 2n, usual * 2n];
      return next < least ? least : next > most ? most : next;
    },
    recordPrice(what: string, price: bigint): bigint {
      quotedPrices.set(what, [...recentPrices(what), { price, at: Date.now() }]);
      return price;
    },
    /**
     * The lowest price that the service accepts while it charges this one. In weather and shortly after it, that can be
     * a recent quote.
     */
    lowest(what: string, price: bigint): bigint {
      if (!day && Date.now() - endedAt >= PRICE_VALID_MS) return price;
      return recentPrices(what).reduce((low, one) => (one.price < low ? one.price : low), price);
    },
  };
}

export type Weather = ReturnType<typeof createWeather>;
