import {
  API_ERROR_TYPE,
  JSON_RPC_TRANSLATION_ERR_KEY,
  type ApiErrorType,
} from "../config/constants";

/** The error that screens get from the app's clients: its type, and the response's body or the cause. */
export class ApiError extends Error {
  override readonly name = "ApiError";

  constructor(
    readonly type: ApiErrorType,
    readonly data?: unknown,
    cause?: unknown,
  ) {
    super(type, cause === undefined ? undefined : { cause });
  }
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null;

const KEYS = {
  [API_ERROR_TYPE.BAD_REQUEST_ERROR]: "common:badRequestError",
  [API_ERROR_TYPE.INTERNAL_ERROR]: "common:internalError",
  [API_ERROR_TYPE.NETWORK_ERROR]: "common:networkError",
  [API_ERROR_TYPE.SERVER_ERROR]: "common:serverError",
} as const;

const has = <T extends object>(table: T, key: unknown): key is keyof T =>
  typeof key === "string" && Object.hasOwn(table, key);

/** The key of a short message that says what kind of error it is. Undefined if the error has none. */
export function getErrorTransKey(failure: unknown) {
  if (!isRecord(failure)) return undefined;
  const { type, data } = failure;
  if (has(KEYS, type)) return KEYS[type];
  if (type !== API_ERROR_TYPE.JSON_RPC_ERROR || !isRecord(data)) return undefined;
  if (!("jsonrpc" in data && "id" in data && isRecord(data.error))) return undefined;
  const { message } = data.error;
  return has(JSON_RPC_TRANSLATION_ERR_KEY, message)
    ? JSON_RPC_TRANSLATION_ERR_KEY[message]
    : undefined;
}
