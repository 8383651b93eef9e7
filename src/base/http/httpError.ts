/** `data` is the body as parsed JSON, or as a string if it isn't JSON. */
export type HttpResponse = {
  status: number;
  /** The status in words, if the service sends any. */
  statusText?: string;
  /** Names are in lowercase. */
  headers: Record<string, string>;
  data: unknown;
};

type HttpErrorCode =
  /** The service couldn't be reached, or the connection broke. */
  | "ERR_NETWORK"
  | "ETIMEDOUT"
  /** The caller aborted the request. */
  | "ERR_CANCELED"
  /** The service responded with a status other than 2xx: see `response`. */
  | "ERR_BAD_STATUS"
  /** The status was good, but the response itself reports an error: see `response`. */
  | "ERR_BAD_RESPONSE"
  /** Nothing was sent: the client has no URL, or a header contains something that HTTP can't transmit. */
  | "ERR_UNSENT";

/** Why a request failed. Never contains anything from the request itself. */
export class HttpError extends Error {
  override readonly name = "HttpError";

  constructor(
    readonly code: HttpErrorCode,
    message: string,
    readonly response?: HttpResponse,
  ) {
    super(message);
  }

  get status(): number | undefined {
    return this.response?.status;
  }
}
