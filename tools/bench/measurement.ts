import type { Browser } from "playwright-core";
import type { AppServer } from "../../localnet/app";

/** One line of the results, such as "Start: 310 ms (goal: at most 400 ms)". */
export type Measurement = { name: string; value: string; goal?: string };

/** What each file "<subject>.bench.ts" exports as `bench`. */
export type Bench = (stage: { browser: Browser; app: AppServer }) => Promise<Measurement[]>;

export const median = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
