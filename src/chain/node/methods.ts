// The node's methods by name. "kelvsn_" methods serve single-account (legacy) accounts and the public chain,
// "kelvsnp_" methods the accounts that are made today and the user tokens.

const METHODS = [
  "kelvsn_userTransactionHistory",
  "kelvsn_userOnboarding",
  "kelvsn_userStatus",
  "kelvsn_accountStatus",
  "kelvsn_chainTransactionGasEstimate",
  "kelvsn_userTransferToSingleRecipient",
  "kelvsn_userTransactionView",
  "kelvsn_chainTransactionView",
  "kelvsn_chainMempool",
  "kelvsn_accountGenerateFromMnemonic",
  "kelvsn_chainStatus",
  "kelvsnp_generate",
  "kelvsnp_onBoarding",
  "kelvsnp_status",
  "kelvsnp_transactionHistory",
  "kelvsnp_transactionView",
  "kelvsnp_txMake",
  "kelvsnp_txSend",
  "kelvsnp_txSign",
  "kelvsnp_generateFromMnemonic",
  "kelvsnp_consolidationPlan",
  "kelvsnp_searchUTXOs",
  "kelvsnp_nvt",
  "kelvsnp_nvtView",
  "kelvsnp_txMakeNVTRegister",
  "kelvsnp_txMakeNVTTransfer",
  "kelvsnp_txMakeNVTMint",
  "kelvsnp_txMakeNVTBurn",
] as const;

export type KelvMethod = (typeof METHODS)[number];

export const KELV_METHODS = Object.fromEntries(METHODS.map((name) => [name, name])) as {
  [Name in KelvMethod]: Name;
};

/** Reads that screens repeat all the time: only their failures are worth a line in the log. */
const ROUTINE_METHODS: ReadonlySet<string> = new Set<KelvMethod>([
  "kelvsn_userTransactionHistory",
  "kelvsn_userStatus",
  "kelvsn_accountStatus",
  "kelvsn_userTransactionView",
  "kelvsn_chainStatus",
  "kelvsnp_status",
  "kelvsnp_transactionHistory",
  "kelvsnp_transactionView",
  "kelvsnp_nvt",
  "kelvsnp_nvtView",
]);

export const isSnpRoutineMethod = (name: unknown): boolean =>
  typeof name === "string" && ROUTINE_METHODS.has(name);

/** Methods that change something. Their failures are told apart more finely. */
export const TASK_EXECUTION_METHODS: readonly string[] = [
  "kelvsn_userOnboarding",
  "kelvsn_userTransferToSingleRecipient",
  "kelvsnp_onBoarding",
  "kelvsnp_txSend",
] satisfies KelvMethod[];

/** The id is the same for all: every request has an answer of its own. */
export const baseAPIBody = { jsonrpc: "2.0", id: 1 } as const;

/** The node keeps the transaction itself and hands out a reference to it. */
export const SNP_TRANSACTION_DATA_FORMAT = "ref";

// How the node picks the outputs that a transaction spends.
export const UTXO_POLICY_AUTO = { mode: "auto" } as const;
export const NVT_UTXO_POLICY_AUTO = {
  mode: "auto",
  splitTargetCount: 3,
  consolidateTargetCount: 5,
} as const;
/** An account with more outputs of one token than this has them merged. */
export const NVT_UTXO_TARGET_COUNT = 5;

/** Refusals of the node that callers tell apart. */
export const NODE_ERROR = {
  FINAL_REFUSAL: -32003,
  NO_KELV_FOR_FEE: -32004,
  UNKNOWN_TRANSACTION: -32007,
  TOKEN_BALANCE_TOO_LOW: -32009,
  FUNDS_LOCKED: -32010,
  SPONSORED_EXPIRED: -32012,
  SPONSOR_LACKS_KELV: -32013,
  NO_SUCH_METHOD: -32601,
  INVALID_PARAMS: -32602,
} as const;
