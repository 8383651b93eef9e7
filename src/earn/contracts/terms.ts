// The fixed terms of staking and the bridge, and which trading and earning features are available.

/** 1000 WKELV, in base units. */
export const MIN_KELV_STAKE = 1000n * 10n ** 18n;

export const VEXA_LOCK_OPTIONS = [
  { days: 30, labelKey: "30days", multiplier: 1.5 },
  { days: 90, labelKey: "90days", multiplier: 2 },
  { days: 180, labelKey: "180days", multiplier: 3 },
] as const;

const DAY_SECONDS = 86_400n;

/** These are fixed numbers of days, not calendar months. */
export const KELV_LOCK_OPTIONS = [
  { seconds: 90n * DAY_SECONDS, labelKey: "3months", multiplier: 1 },
  { seconds: 180n * DAY_SECONDS, labelKey: "6months", multiplier: 1.5 },
  { seconds: 365n * DAY_SECONDS, labelKey: "12months", multiplier: 2 },
  { seconds: 730n * DAY_SECONDS, labelKey: "24months", multiplier: 2.5 },
  { seconds: 1460n * DAY_SECONDS, labelKey: "48months", multiplier: 3 },
] as const;

export const EXTEND_PERIODS = [
  { seconds: DAY_SECONDS, labelKey: "1day" },
  { seconds: 7n * DAY_SECONDS, labelKey: "7days" },
  { seconds: 30n * DAY_SECONDS, labelKey: "30days" },
  { seconds: 90n * DAY_SECONDS, labelKey: "90days" },
  { seconds: 180n * DAY_SECONDS, labelKey: "180days" },
] as const;

export const TRADE_AND_EARN_FEATURES = {
  dashboard: true,
  swap: true,
  staking: true,
  bridge: true,
  earn: true,
  exchange: false,
  kelvStaking: false,
  vexaStaking: false,
};

export const isFeatureEnabled = (id: string): boolean =>
  (TRADE_AND_EARN_FEATURES as Record<string, boolean>)[id] ?? false;

export const BRIDGE_ORDER_TYPE = { KELV_TO_WKELV: 0, WKELV_TO_KELV: 1 } as const;

/** The status numbers of the bridge's contract. */
export const BRIDGE_ORDER_STATUS = {
  PENDING: 0,
  LOCKED: 1,
  MINTED: 2,
  COMPLETE: 3,
  REFUNDED: 4,
  TERMINATED: 5,
  BURNING: 6,
  RELEASED: 7,
} as const;

/** By the contract's status number. Not translated. */
export const BRIDGE_ORDER_STATUS_LABEL = {
  [BRIDGE_ORDER_STATUS.PENDING]: "Pending",
  [BRIDGE_ORDER_STATUS.LOCKED]: "KELV Locked",
  [BRIDGE_ORDER_STATUS.MINTED]: "WKELV Minted",
  [BRIDGE_ORDER_STATUS.COMPLETE]: "Complete",
  [BRIDGE_ORDER_STATUS.REFUNDED]: "Refunded",
  [BRIDGE_ORDER_STATUS.TERMINATED]: "Terminated",
  [BRIDGE_ORDER_STATUS.BURNING]: "Processing",
  [BRIDGE_ORDER_STATUS.RELEASED]: "KELV Released",
} as const;

/** In whole coins. */
export const MIN_BRIDGE_AMOUNT_KELV = "0.01";
export const MIN_BRIDGE_AMOUNT_WKELV = "0.1";
export const LARGE_ORDER_THRESHOLD = 500_000;

/** `amount` in whole coins. */
export const getOrderTimeoutSecs = (amount: number): bigint =>
  amount >= LARGE_ORDER_THRESHOLD ? DAY_SECONDS : 1000n;
