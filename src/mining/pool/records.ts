// What the pool tells, rebuilt as our own types. What can't be read of a record is left out: screens show "-" for it.
import {
  count,
  decimalText,
  filledText,
  listOf,
  mapped,
  number,
  record,
  text,
  type ReadBy,
} from "@/base/answers/readers";

/** Some services number their records. */
const id = (value: unknown) => (typeof value === "number" ? String(value) : filledText(value));

export const miningPool = record({ host: filledText, port: count });
export type MiningPool = ReadBy<typeof miningPool>;

const object = (value: unknown) =>
  typeof value === "object" && value !== null ? (value as object) : undefined;
const account = record({ accessToken: filledText, refreshToken: filledText }, { user: object });
export const miningAuthSession = mapped(account, ({ accessToken, refreshToken, user = {} }) => ({
  accessToken,
  refreshToken,
  user,
}));

const profileFields = record(
  {},
  {
    id,
    name: text,
    description: text,
    walletAddress: text,
    username: text,
    password: text,
  },
);
export const miningProfile = mapped(profileFields, (read) => ({
  name: "",
  description: "",
  walletAddress: "",
  username: "",
  password: "",
  ...read,
}));
export type MiningProfile = ReadBy<typeof miningProfile>;

const workerFields = record(
  {},
  { username: text, name: text, ip: text, rawOnline: number, hashrate: text },
);
export const minerWorker = mapped(workerFields, (read) => ({
  username: "",
  name: "",
  ip: "",
  rawOnline: 0,
  hashrate: "",
  ...read,
}));
export type MinerWorker = ReadBy<typeof minerWorker>;

export const payoutOverview = record(
  {},
  {
    miningAccount: record(
      {},
      {
        minerBalance: record({}, { balance: decimalText }),
        minerRedeemedBalance: record({}, { redeemedBalance: decimalText }),
      },
    ),
    nextDistribution: record(
      {},
      { currentBlockHeight: number, nextDistributionTimeInSecond: number },
    ),
  },
);
export type PayoutOverview = ReadBy<typeof payoutOverview>;

export const blockRangeContribution = record(
  {},
  {
    startHeight: number,
    endHeight: number,
    updatedAt: number,
    estimatedReward: (value: unknown) =>
      typeof value === "number" ? decimalText(value) : filledText(value),
    sharePercentage: text,
  },
);
export type BlockRangeContribution = ReadBy<typeof blockRangeContribution>;

export const blockRangeReward = record(
  {},
  {
    id,
    startHeight: number,
    endHeight: number,
    createdAt: text,
    payoutAmount: decimalText,
    shareCount: number,
    totalCount: number,
  },
);
export type BlockRangeReward = ReadBy<typeof blockRangeReward>;

export const miningPayout = record(
  {},
  {
    id,
    blockHeight: number,
    amount: decimalText,
    createdAt: text,
    transactionId: text,
    status: text,
  },
);
export type MiningPayout = ReadBy<typeof miningPayout>;

export type MiningPage<Row> = { data: Row[]; total: number };
export const pageOf = <Row>(row: (value: unknown) => Row | undefined) =>
  record({ data: listOf(row), total: count });

/** A row that newer ones have moved on to the next page by the time it is read stands on both. */
export const rowsOf = <Row extends { id?: string }>(pages: readonly MiningPage<Row>[] = []) => [
  ...new Map(pages.flatMap(({ data }) => data).map((row, at) => [row.id ?? at, row])).values(),
];
