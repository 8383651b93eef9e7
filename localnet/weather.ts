// The weather of the local network: what real services do every day without being asked. It is drawn from a seed, so
// that a day can be lived through again. Without one the network is calm.
import { createHash } from "node:crypto";

/** What becomes of one answer; a planned fault has the same words. */
export type Spell = {
  /** In ms. */
  delay: number;
  status?: number;
  body?: string;
  after?: boolean;
  drop?: boolean;
};

const ONE_IN = 30;
const PAGE = "<!doctype html><title>Sign in to this network</title>";
/** Each before the service has done its work, and after it. */
const FAILURES: Omit<Spell, "delay">[] = [
  { status: 503 },
  { status: 503, after: true },
  { body: PAGE },
  { body: PAGE, after: true },
  { status: 503, drop: true },
  { drop: true },
];

const MOVE_MS = 30_000;
/** How long a service stands by a price that it has told: nobody can sign faster than it moves. */
const WORD_MS = 120_000;

type Day = {
  seed: number;
  began: number;
  /** By kind: how many calls there were, and how many of the last ones have failed in a row. */
  met: Map<string, { calls: number; failed: number }>;
};

/** Numbers from 0 to 1, always the same for the same words. */
export function seededRandom(...words: (string | number)[]): [number, number, number, number] {
  const bytes = createHash("sha256").update(words.join("|")).digest();
  const at = (place: number) => bytes.readUInt32BE(4 * place) / 2 ** 32;
  return [at(0), at(1), at(2), at(3)];
}

export function openWeather() {
  let day: Day | undefined;
  let endedAt = -Infinity;
  const told = new Map<string, { price: bigint; at: number }[]>();
  const toldLately = (what: string) =>
    (told.get(what) ?? []).filter(({ at }) => Date.now() - at < WORD_MS);
  return {
    begin(seed: number): void {
      day = { seed, began: Date.now(), met: new Map() };
    },
    end(): void {
      if (day) endedAt = Date.now();
      day = undefined;
    },
    /** For the next call of this kind. Calls of other kinds change nothing about it. */
    nextFault(kind: string): Spell | undefined {
      if (!day) return undefined;
      const { calls, failed } = day.met.get(kind) ?? { calls: 0, failed: 0 };
      const [slow, part, unlucky, how] = seededRandom(day.seed, kind, calls);
      const delay = Math.round(slow < 1 / ONE_IN ? 6000 + 4000 * part : 1000 * part);
      // Whoever tries a third time gets his answer: a day on which nothing works shows no fault of the wallet's.
      const fails = failed < 2 && unlucky < 1 / ONE_IN;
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
    tell(what: string, price: bigint): bigint {
      told.set(what, [...toldLately(what), { price, at: Date.now() }]);
      return price;
    },
    /** What the service takes when it asks this much now. */
    lowest(what: string, price: bigint): bigint {
      if (!day && Date.now() - endedAt >= WORD_MS) return price;
      return toldLately(what).reduce((low, one) => (one.price < low ? one.price : low), price);
    },
  };
}

export type Weather = ReturnType<typeof openWeather>;
