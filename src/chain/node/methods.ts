// The names of the node's methods. Those with "kelvsn_" are for legacy accounts (the "single-account" interface) and
// the public chain, those with "kelvsnp_" for DAZ accounts and user tokens.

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

/** Methods that only read, and that screens call all the time. `nodeClient.ts` logs them only if they fail. */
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

/** Methods that change something. `toApiError` distinguishes more kinds of errors for them. */
export const TASK_EXECUTION_METHODS: readonly string[] = [
  "kelvsn_userOnboarding",
  "kelvsn_userTransferToSingleRecipient",
  "kelvsnp_onBoarding",
  "kelvsnp_txSend",
] satisfies KelvMethod[];

/** All requests can have the same ID, because each gets its own HTTP response. */
export const baseAPIBody = { jsonrpc: "2.0", id: 1 } as const;

/** The node keeps the transaction and returns only a reference to it. */
export const SNP_TRANSACTION_DATA_FORMAT = "ref";

// How the node picks the outputs that a transaction spends.
export const UTXO_POLICY_AUTO = { mode: "auto" } as const;
export const NVT_UTXO_POLICY_AUTO = {
  mode: "auto",
  splitTargetCount: 3,
  consolidateTargetCount: 5,
} as const;
/** Outputs of a user token are merged until this many are left. */
export const NVT_UTXO_TARGET_COUNT = 5;

/** Errors from the node that callers handle differently. */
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
