// The app's constants. Networks and other assets have files of their own in this folder.

// Lock, passcode, and biometrics
export const PASSCODE_SIZE = 6;
/** Idle time after which the app locks, in ms. */
export const LOCK_SCREEN_TIMEOUT = 900_000;
/** Time in the background after which the app locks, in ms. */
export const INACTIVE_TIMEOUT = 600_000;
/** The numbers that the device uses to report its biometrics. */
export enum BiometricAuth {
  TOUCH_ID = 1,
  FACE_ID = 2,
}

// Amounts and fees
/** Sub-units in one KELV. */
export const DIVIDE_AMOUNT = 10_000_000;
export const MAXIMUM_FRACTION_DIGITS = 4;
export const MINIMUM_FRACTION_DIGITS = 2;
export const VEXA_DECIMAL_PLACES = 4;
/** The allowed range of a network fee, in KELV. */
export const MIN_GAS_FEE = 0.005;
export const MAX_GAS_FEE = 0.1;

// Inputs of one transaction
export const MAX_UTXO_PER_TX_SHIELDED = 4;
export const MAX_UTXO_PER_TX_TRANSPARENT = 100;
export const MAX_UTXO_PER_TX_NVT = 5;

// Accounts and addresses
export const LENGTH_MNEMONIC = 24;
export const MNEMONIC_WORD_COUNTS: readonly number[] = [12, 15, 18, 21, 24];
/** The most accounts offered when importing a legacy recovery phrase. */
export const LIMITED_ACCOUNT = 5;
/** The optional prefix of main-chain addresses. */
export const PREFIX_ADDRESS = "0x";
export const TRUNCATE_ADDRESS_START_CHARS = 10;
export const TRUNCATE_ADDRESS_END_CHARS = 4;

/** How much of a main-chain account is visible on the chain. Also a parameter of node requests. */
export const PrivacyLevel = { fullPrivacy: "fullprivacy", pseudonym: "pseudonym" } as const;
export type PrivacyLevel = (typeof PrivacyLevel)[keyof typeof PrivacyLevel];

// Layout, in points
/** Windows shorter than this use the compact layout. */
export const THRESHOLD_HEIGHT_DEVICE = 650;
/** Windows narrower than this use a narrower layout. */
export const THRESHOLD_WIDTH_DEVICE = 365;
export const BOTTOM_TAB_CLEARANCE = 100;
export const DEFAULT_TOAST_BOTTOM_OFFSET_ANDROID = 20;
export const DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID = 100;

// User-added networks
export const MAXIMUM_NETWORK = 5;
/** Removed from a network's name as the user types. */
export const REGEX_NETWORK_NAME = /[^A-Za-z0-9\s]/g;
/** A network whose node reports a higher chain ID can't be added. */
export const CHAIN_ID_THRESHOLD = 14;

// Requests, in ms
export const API_TIMEOUT = 15_000;
/** How long query results are kept on the device. */
export const API_LOCAL_CACHE_TIME = 86_400_000;
/** How often queries refetch: normally, while something is still pending, and for prices. */
export const API_REFETCH_INTERVAL = 20_000;
export const API_REFETCH_INTERVAL_FAST = 5000;
export const PRICE_REFETCH_INTERVAL = 300_000;
/** Delay before a retry: after a lost connection, and after any other error. */
export const API_REFETCH_RETRY_NETWORK_ERR = 5000;
export const API_REFETCH_RETRY_SERVER_ERR = 30_000;
/** The longest wait for the receipt of a layer-2 transaction. */
export const API_SEND_TRANSACTION_MAX_TIMEOUT = 60_000;

// Errors
/** The types that the app's clients assign to errors. */
export const API_ERROR_TYPE = {
  NETWORK_ERROR: "NETWORK_ERROR",
  SERVER_ERROR: "SERVER_ERROR",
  INTERNAL_ERROR: "INTERNAL_ERROR",
  BAD_REQUEST_ERROR: "BAD_REQUEST_ERROR",
  JSON_RPC_ERROR: "JSON_RPC_ERROR",
  UNKNOWN_ERROR: "UNKNOWN_ERROR",
  UNAUTHORIZED_ERROR: "UNAUTHORIZED_ERROR",
  TOO_MANY_REQUESTS_ERROR: "TOO_MANY_REQUESTS_ERROR",
} as const;
export type ApiErrorType = (typeof API_ERROR_TYPE)[keyof typeof API_ERROR_TYPE];

/** Error messages from the node that have a translation. */
export const JSON_RPC_TRANSLATION_ERR_KEY = {
  "Insufficient spendable balance.": "common:jsonRPCError.insufficientSpendableBalance",
} as const;

/** Names of the entries in the device's secure storage. */
export const LOCAL_STORAGE_KEY = { API_KEY: "API_KEY" } as const;

/** Statuses of buy orders that still have to be paid. */
export const INSUFFICIENT_STATUS: readonly string[] = ["pending_payment"];
/** Whether a buy order has ended and no longer needs polling. */
export const stopPolling = (status: string | undefined): boolean =>
  status === "completed" || status === "failed" || status === "expired";

// Log files
export const PATH_SAVE_LOG_FILE = "LOG/";
export const MAX_FILE_LOG = 7;
export const MAX_SIZE_LOG = 1_048_576;
export const DATE_LOG_REGEX = /log-(\d{1,2}-\d{1,2}-\d{4})/;
export const INDEX_FILE_LOG_REGEX = /\((\d+)\)\.log$/;
/** Matches the empty string before each entry. An entry can contain "LOG |" itself, but not at the start of a line. */
export const SPLIT_RAW_LOG_HEADER_REGEX = /^(?=LOG \|)/m;
export const ERROR_TITLE_LOG = "ERROR";
export const ITEMS_PER_PAGE = 20;

// Memos and scanned payment requests
/** Longer memos are cut off, with a control to show them in full. */
export const TRANSACTION_MEMO_MIN_LENGTH = 84;
export const STATUS_CALLBACK_PAYLOAD = { PREPARING: "preparing", SUBMITTED: "submitted" } as const;
