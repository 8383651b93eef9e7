// Schemas of the pool's responses. Unreadable optional fields are left out or empty, so that screens can still show the
// rest.
import {
  count,
  decimalText,
  nonEmptyText,
  listOf,
  mapped,
  number,
  record,
  text,
  type Infer,
} from "@/base/validation/schemas";

/** The pool sends some IDs as numbers. */
const id = (value: unknown) => (typeof value === "number" ? String(value) : nonEmptyText(value));

export const miningPoolSchema = record({ host: nonEmptyText, port: count });
export type MiningPool = Infer<typeof miningPoolSchema>;

const object = (value: unknown) =>
  typeof value === "object" && value !== null ? (value as object) : undefined;
const loginSchema = record(
  { accessToken: nonEmptyText, refreshToken: nonEmptyText },
  { user: object },
);
export const miningAuthSessionSchema = mapped(
  loginSchema,
  ({ accessToken, refreshToken, user = {} }) => ({
    accessToken,
    refreshToken,
    user,
  }),
);

const profileFieldsSchema = record(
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
export const miningProfileSchema = mapped(profileFieldsSchema, (read) => ({
  name: "",
  description: "",
  walletAddress: "",
  username: "",
  password: "",
  ...read,
}));
export type MiningProfile = Infer<typeof miningProfileSchema>;

const workerFieldsSchema = record(
  {},
  { username: text, name: text, ip: text, rawOnline: number, hashrate: text },
);
export const minerWorkerSchema = mapped(workerFieldsSchema, (read) => ({
  username: "",
  name: "",
  ip: "",
  rawOnline: 0,
  hashrate: "",
  ...read,
}));
export type MinerWorker = Infer<typeof minerWorkerSchema>;

export const payoutOverviewSchema = record(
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
export type PayoutOverview = Infer<typeof payoutOverviewSchema>;

export const blockRangeContributionSchema = record(
  {},
  {
    startHeight: number,
    endHeight: number,
    updatedAt: number,
    estimatedReward: (value: unknown) =>
      typeof value === "number" ? decimalText(value) : nonEmptyText(value),
    sharePercentage: text,
  },
);
export type BlockRangeContribution = Infer<typeof blockRangeContributionSchema>;

export const blockRangeRewardSchema = record(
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
export type BlockRangeReward = Infer<typeof blockRangeRewardSchema>;

export const miningPayoutSchema = record(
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
export type MiningPayout = Infer<typeof miningPayoutSchema>;

export type MiningPage<Row> = { data: Row[]; total: number };
export const pageSchema = <Row>(row: (value: unknown) => Row | undefined) =>
  record({ data: listOf(row), total: count });

/** If new rows arrive between two requests, older ones shift and appear on two pages. Keeps each row only once. */
export const rowsOf = <Row extends { id?: string }>(pages: readonly MiningPage<Row>[] = []) => [
  ...new Map(
    pages.flatMap(({ data }) => data).map((row, index) => [row.id ?? index, row]),
  ).values(),
];
