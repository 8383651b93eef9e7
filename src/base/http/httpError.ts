/** An answer with its body as parsed JSON, or as text when it is none. */
export type HttpResponse = {
  status: number;
  /** The status in words, where the service gives them. */
  statusText?: string;
  /** Names in lower case. */
  headers: Record<string, string>;
  data: unknown;
};

type HttpErrorCode =
  /** The service could not be reached, or the connection broke. */
  | "ERR_NETWORK"
  | "ETIMEDOUT"
  /** The caller's own signal ended it. */
  | "ERR_CANCELED"
  /** The service answered with a status other than 2xx: see `response`. */
  | "ERR_BAD_STATUS"
  /** The status was good, but the answer itself tells of a failure: see `response`. */
  | "ERR_BAD_RESPONSE"
  /** Nothing was sent: the client has no address, or a header holds what HTTP can't carry. */
  | "ERR_UNSENT";

/** Why a request got no good answer. It never holds anything of the request itself. */
export class HttpError extends Error {
  override readonly name = "HttpError";

  constructor(
    readonly code: HttpErrorCode,
    message: string,
    readonly response?: HttpResponse,
  ) {
    super(message);
  }

  /** HTTP status of the answer, when there was one. */
  get status(): number | undefined {
    return this.response?.status;
  }
}
