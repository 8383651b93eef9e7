// Client of the relay that swaps user tokens of the main chain for stablecoins, and back. Requests that act on an order
// are signed by the user's wallet on the order's chain, and sent as exactly the bytes that were signed.
import { parseResponse } from "@/base/validation/parseResponse";
import {
  anything,
  flag,
  nullableListOf,
  record,
  text,
  type Infer,
} from "@/base/validation/schemas";
import { retry } from "@/base/async/retry";
import { API_TIMEOUT } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpClient, HttpOptions } from "@/base/http/httpClient";
import { createErrorLogger } from "@/base/http/createErrorLogger";
import { createSwapRelayClient } from "@/otherassets/endpoints/serviceClients";
import { swapGaslessDetailSchema } from "./gaslessDetail";
import { swapOrderSchema, swapOrderResponseSchema, type SwapOrderResponse } from "./order";
import { sigDomainFromUrl } from "./requestMessage";
import type { SwapRequestSigner } from "./requestSigning";
import { buildSwapGaslessSubmitBody, type DepositAttachments } from "./submitBody";
import {
  supportedNvtsSchema,
  supportedOtherAssetsSchema,
  swapConfigSchema,
  swapSwitchesSchema,
  type SwapConfig,
  type SwapSupportedAsset,
  type SwapSupportedNvt,
  type SwapSwitches,
} from "./terms";

export const SWAP_GASLESS_SUBMIT_TIMEOUT = 30_000;
export const SWAP_SWITCHES_TIMEOUT = 5000;
export const SWAP_CREATE_TIMEOUT_CODE = "SWAP_CREATE_TIMEOUT";
/**
 * The waits between attempts: two waits make three attempts.
 */
const DEPOSIT_NOTICE_RETRY_DELAYS_MS = [1000, 3000];

/** The relay may have created the order anyway. */
export class SwapCreateTimeoutError extends Error {
  override readonly name = "SwapCreateTimeoutError";
  readonly code = SWAP_CREATE_TIMEOUT_CODE;

  constructor() {
    super(SWAP_CREATE_TIMEOUT_CODE);
  }
}

/**
 * Compares the code instead of using `instanceof`, so an error that was copied into a plain object
 * is still recognized.
 */
export const isSwapCreateTimeoutError = (value: unknown): boolean =>
  typeof value === "object" &&
  value !== null &&
  (value as { code?: unknown }).code === SWAP_CREATE_TIMEOUT_CODE;

/** Aborts the request when the time is up. */
export async function runWithSwapCreateTimeout<T>(
  run: (signal: AbortSignal) => Promise<T>,
  timeoutMs = API_TIMEOUT,
): Promise<T> {
  const controller = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  // This promise can only reject. Its type `never` keeps the result of the race at T.
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      // Reject first, since aborting makes the request itself fail right away.
      reject(new SwapCreateTimeoutError());
      // Stops the work only if `run` hands the signal on to its request. Otherwise the caller gets
      // the timeout while the work goes on.
      controller.abort();
    }, timeoutMs);
  });
  try {
    return await Promise.race([run(controller.signal), limit]);
  } finally {
    // Runs after success and failure alike, so that no timer stays behind and aborts a request
    // that has already been answered.
    clearTimeout(timer);
  }
}

/** Also used for the relay's other APIs. */
export const withErrorLog = createErrorLogger("swap:api");

type Signer = SwapRequestSigner | undefined;

/** Also used for the relay's other APIs. Callers must validate the response. */
export async function postSigned(
  client: HttpClient,
  path: string,
  body: object | undefined,
  signer: Signer,
  options?: HttpOptions,
): Promise<unknown> {
  // Without a signer the body goes to the client as an object, and no Authorization header is
  // added here.
  if (!signer) return (await client.post(path, body, options)).data;
  // Loaded on demand, so requests without a signer don't need the signing code.
  const { signSwapRequest } = await import("./requestSigning");
  // Taken from the client that sends the request, so the signed domain follows the network mode.
  const domain = sigDomainFromUrl(client.baseURL);
  const { authHeader, rawBody } = await signSwapRequest(signer, {
    domain,
    method: "POST",
    path,
    body,
  });
  // The order matters: options may replace the content type, but Authorization comes last, so the
  // signature's header wins.
  const headers = {
    "Content-Type": "application/json",
    ...options?.headers,
    Authorization: authHeader,
  };
  // Sends the text that was signed. Serializing `body` again could give different bytes, which the
  // signature wouldn't match. The merged headers must come after `...options`, or the caller's
  // headers would replace them.
  return (await client.post(path, rawBody, { ...options, headers })).data;
}

export async function getSigned(
  client: HttpClient,
  path: string,
  signer: Signer,
  options?: HttpOptions,
): Promise<unknown> {
  if (!signer) return (await client.get(path, options)).data;
  const { signSwapRequest } = await import("./requestSigning");
  const domain = sigDomainFromUrl(client.baseURL);
  // A GET has no body, so only the header of the signed result is used.
  const { authHeader } = await signSwapRequest(signer, { domain, method: "GET", path });
  return (await client.get(path, { ...options, headers: { Authorization: authHeader } })).data;
}

/**
 * Encoding keeps an ID within one path segment: "a/b" becomes "a%2Fb". The signed path and the
 * requested path are the same encoded string.
 */
const pathOf = (swapId: string) => `/swap/${encodeURIComponent(swapId)}`;

/** `amount` is in the base units of what the user pays with. */
export type SwapCreateRequest = {
  /**
   * Decides what `amount` counts: a buy is paid in the stablecoin, a sell in the user token.
   */
  direction: "buy_nvt" | "sell_nvt";
  /**
   * Text, because base units can exceed the integers that a number holds exactly. With 18
   * decimals, 1 token is already 10^18, above the limit of about 9 * 10^15.
   */
  amount: string;
  recipient: string;
  /** The user's wallet on the order's chain, for both buys and sells. */
  from_address: string;
  user_norvane_address: string;
  nvt_identifier: string;
  chain: string;
  token: string;
  platform: "android";
  /** Only for sells: the network fee is paid in the token. */
  gasless?: boolean;
  gas_payment_method?: "gasless_v2" | "usdt" | "usdc";
  gasless_protocol_version?: 2;
};

/**
 * The order is required, while `gasless` may be missing.
 */
const createResponseSchema = record(
  { order: swapOrderSchema },
  { gasless: swapGaslessDetailSchema },
);
export type SwapCreateResponse = Infer<typeof createResponseSchema>;

/**
 * Makes a single attempt. After a timeout, callers should look for an existing order before they
 * create another, or the user may end up with two.
 */
export const createSwapOrder = (
  networkMode: NetworkMode,
  body: SwapCreateRequest,
  signer?: SwapRequestSigner,
): Promise<SwapCreateResponse> =>
  withErrorLog(
    "POST /swap/create",
    runWithSwapCreateTimeout(async (signal) => {
      // The time limit covers signing and parsing as well, but the signal reaches only the HTTP
      // call.
      const client = createSwapRelayClient(networkMode);
      return parseResponse(
        createResponseSchema,
        await postSigned(client, "/swap/create", body, signer, { signal }),
      );
    }),
  );

/**
 * Shared by both ways of reporting a deposit. The response is returned unchecked, since neither of
 * them reads it.
 */
const postDeposit = (networkMode: NetworkMode, swapId: string, txHash: string, signer: Signer) =>
  postSigned(
    createSwapRelayClient(networkMode),
    `${pathOf(swapId)}/deposit`,
    { tx_hash: txHash },
    signer,
  );

/**
 * Reports a deposit to the relay, which then notices it sooner. Never rejects: resolves to false if the report failed.
 */
export const notifySwapDeposit = (
  networkMode: NetworkMode,
  swapId: string,
  txHash: string,
  signer?: SwapRequestSigner,
): Promise<boolean> =>
  withErrorLog("POST /swap/:id/deposit", postDeposit(networkMode, swapId, txHash, signer), {
    swapId,
    txHash,
  }).then(
    () => true,
    () => false,
  );

/** For callers that must be sure the relay knows. Rejects after three failed attempts. */
export const notifySwapDepositWithRetry = async (
  networkMode: NetworkMode,
  swapId: string,
  txHash: string,
  signer?: SwapRequestSigner,
): Promise<void> => {
  // The request is made inside the callback, so each attempt sends a new one and signs it again.
  // Attempts count from 0, hence the `+ 1` in the log.
  await retry(
    (attempt) =>
      withErrorLog(
        "POST /swap/:id/deposit retry",
        postDeposit(networkMode, swapId, txHash, signer),
        {
          swapId,
          txHash,
          attempt: attempt + 1,
        },
      ),
    { delays: DEPOSIT_NOTICE_RETRY_DELAYS_MS },
  );
};

/**
 * Both fields are optional, which is what lets submitSwapGasless return an empty object.
 */
const submitResponseSchema = record({}, { gasless_status: text, tx_hash: text });
export type SwapGaslessResponse = Infer<typeof submitResponseSchema>;

/** Sends the relay a signed deposit. A response that can't be parsed counts as one without a status. */
export async function submitSwapGasless(
  networkMode: NetworkMode,
  swapId: string,
  signature: string,
  signer: SwapRequestSigner,
  attachments?: DepositAttachments,
): Promise<SwapGaslessResponse> {
  // Comes first, so that attachments that don't fit throw before anything is signed or sent.
  const body = buildSwapGaslessSubmitBody(signature, attachments);
  const path = `/swap/gasless/${encodeURIComponent(swapId)}`;
  const client = createSwapRelayClient(networkMode);
  const options = { timeout: SWAP_GASLESS_SUBMIT_TIMEOUT };
  // Calls the schema directly, since parseResponse would turn an unreadable answer into an error
  // although the relay has already answered the request. If the request itself fails, this still
  // rejects.
  return submitResponseSchema(await postSigned(client, path, body, signer, options)) ?? {};
}

/**
 * Both flags are optional, so a response that parses doesn't prove that the order was cancelled.
 * Callers must check the flags.
 */
const cancelResponseSchema = record({}, { ok: flag, cancelled: flag });

/**
 * Despite its name, this sends a POST that asks the relay to cancel the order.
 */
export const getSwapCancel = (
  networkMode: NetworkMode,
  swapId: string,
  signer?: SwapRequestSigner,
): Promise<Infer<typeof cancelResponseSchema>> =>
  withErrorLog(
    "POST /swap/:id/cancel",
    (async () => {
      // Inside an async function, so that an error thrown while creating the client also becomes a
      // rejection that withErrorLog receives.
      const path = `${pathOf(swapId)}/cancel`;
      const client = createSwapRelayClient(networkMode);
      return parseResponse(cancelResponseSchema, await postSigned(client, path, undefined, signer));
    })(),
    { swapId },
  );

/** Throws if the response is about another order. */
export const getSwapOrder = (
  networkMode: NetworkMode,
  swapId: string,
  signer?: SwapRequestSigner,
): Promise<SwapOrderResponse> =>
  withErrorLog(
    "GET /swap/:id",
    (async () => {
      const client = createSwapRelayClient(networkMode);
      const answer = parseResponse(
        swapOrderResponseSchema,
        await getSigned(client, pathOf(swapId), signer),
      );
      // Checked inside the logged promise, so a mismatch is logged like a failed request. Without
      // it, the caller could show or save another order's state under this ID.
      if (answer.order.swap_id !== swapId) throw new Error("SWAP_ORDER_ID_MISMATCH");
      return answer;
    })(),
    { swapId },
  );

const historyResponseSchema = record({ orders: nullableListOf(swapOrderSchema) });
export type SwapHistoryParams = { limit?: number; recipient?: string };
export type SwapHistory = Infer<typeof historyResponseSchema>;

/**
 * Doesn't sign anything itself: the caller passes a finished Authorization header. Without one,
 * the request goes out with no such header.
 */
export async function getSwapHistory(
  networkMode: NetworkMode,
  params: SwapHistoryParams = {},
  { authHeader }: { authHeader?: string } = {},
): Promise<SwapHistory> {
  const headers = authHeader ? { Authorization: authHeader } : undefined;
  const { data } = await createSwapRelayClient(networkMode).get("/swap/history", {
    params,
    headers,
  });
  return parseResponse(historyResponseSchema, data);
}

/**
 * For unsigned requests. Returns the raw data, so callers do their own parsing.
 */
const get = async (networkMode: NetworkMode, path: string, options?: HttpOptions) =>
  (await createSwapRelayClient(networkMode).get(path, options)).data;

/**
 * All fields of the config are optional, so a response without fees or limits still parses.
 */
export const getSwapConfig = async (networkMode: NetworkMode): Promise<SwapConfig> =>
  parseResponse(swapConfigSchema, await get(networkMode, "/swap/config"));

/**
 * Parsing happens inside the logged promise, so a malformed list is logged as well as a failed
 * request.
 */
export const getSwapSupportedNvts = (networkMode: NetworkMode): Promise<SwapSupportedNvt[]> =>
  withErrorLog(
    "GET /swap/supported-nvts",
    get(networkMode, "/swap/supported-nvts").then(
      (data) => parseResponse(supportedNvtsSchema, data).supported_nvts,
    ),
  );

export const getSwapSupportedOtherAssets = (
  networkMode: NetworkMode,
): Promise<SwapSupportedAsset[]> =>
  withErrorLog(
    "GET /swap/supported-other-assets",
    get(networkMode, "/swap/supported-other-assets").then(
      (data) => parseResponse(supportedOtherAssetsSchema, data).supported_other_assets,
    ),
  );

/** The response isn't validated, since nothing reads it. */
export const getSwapBalance = async (
  networkMode: NetworkMode,
  chain: string,
  token: string,
): Promise<unknown> =>
  anything(await get(networkMode, "/swap/balance", { params: { chain, token } }));

/**
 * Has its own time limit. An empty object parses too, so callers must decide what missing switches
 * mean.
 */
export const getSwapSwitches = (networkMode: NetworkMode): Promise<SwapSwitches> =>
  withErrorLog(
    "GET /swap/switches",
    get(networkMode, "/swap/switches", { timeout: SWAP_SWITCHES_TIMEOUT }).then((data) =>
      parseResponse(swapSwitchesSchema, data),
    ),
  );
