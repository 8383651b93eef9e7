// The public indexers of Bitcoin and Zcash: a primary address and one to fall back on. None is asked before it
// has shown that it serves the right chain, and a refusal of the first is never hidden by asking the second.
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpClient } from "@/base/http/httpClient";
import { HttpError } from "@/base/http/httpError";
import { createChainChecks, is429Error, type RetrySchedule, with429Retry } from "./request";

export type IndexerChain = "Bitcoin" | "Zcash";

type IndexerRequest = {
  method?: "GET" | "POST";
  path: string;
  body?: string;
  /** Of a POST; "text/plain" when left out. */
  contentType?: string;
  /** The answer as it came, unparsed. */
  asText?: boolean;
  timeoutMs?: number;
  /** The only address to ask, one of the network mode's own. */
  url?: string;
};

type About = { status?: number; responseText?: string; retryAfterMs?: number; cause?: unknown };

export class IndexerError extends Error {
  /** HTTP status; 429 also when only words told of a rate limit. */
  readonly status?: number;
  readonly responseText?: string;
  readonly retryAfterMs?: number;
  /** An address before this one may have taken the request without saying so. */
  mayHaveArrivedBefore = false;

  constructor(
    chain: IndexerChain,
    /** Which request failed: the proof of the chain counts as one of its own. */
    readonly tag: string,
    { status, responseText, retryAfterMs, cause }: About = {},
  ) {
    super(`${chain} API ${tag} failed (${status ?? "network"})`, { cause });
    this.name = `${chain}ApiError`;
    this.status = status;
    this.responseText = responseText;
    this.retryAfterMs = retryAfterMs;
  }
}

/** The failure as the answer to just this request, if it is one. */
export const responseErrorFor = (tag: string, error: unknown): IndexerError | undefined =>
  error instanceof IndexerError && error.tag === tag && error.status !== undefined
    ? error
    : undefined;

type Indexer = {
  chain: IndexerChain;
  client: (url: string) => HttpClient;
  /** Primary first. */
  urls: (networkMode: NetworkMode) => readonly string[];
  genesisCheck: IndexerRequest & {
    tag: string;
    read: (answer: unknown) => unknown;
    /** The hash of block 0 of the mode's net. */
    expected: (networkMode: NetworkMode) => string;
  };
  schedule?: RetrySchedule;
  /** Whether the pause that a service asks for counts. */
  honorsRetryAfter?: boolean;
  /** Whether a rate limit ends the call, in place of sending it to the next address. */
  stopsAtRateLimit?: boolean;
  /** Keeps costly requests back for a while. */
  pause?: {
    /** Throws while the address rests. */
    check(tag: string, url: string): void;
    ended(tag: string, url: string, failure?: IndexerError): void;
  };
};

const textOf = (body: unknown): string | undefined => {
  if (typeof body === "string") return body;
  const error = (body as { error?: unknown } | null | undefined)?.error;
  return typeof error === "string" ? error : undefined;
};

/** "retry-after" holds seconds or a date. */
function parseRetryAfter(header: string | undefined, now = Date.now()): number | undefined {
  if (!header?.trim()) return undefined;
  const seconds = Number(header);
  const wait = Number.isNaN(seconds) ? Date.parse(header) - now : seconds * 1000;
  return Number.isFinite(wait) ? Math.max(0, wait) : undefined;
}

export function createIndexerApi(indexer: Indexer) {
  const { chain, urls, genesisCheck, schedule, stopsAtRateLimit, pause } = indexer;
  const logName = chain.toLowerCase();
  const chainChecks = createChainChecks();

  const exchange = async (url: string, tag: string, request: IndexerRequest) => {
    const { method = "GET", path, body, contentType = "text/plain", asText, timeoutMs } = request;
    const options = { asText, ...(timeoutMs && { timeout: timeoutMs }) };
    const client = indexer.client(url);
    let responseData: unknown;
    try {
      const answer =
        method === "POST"
          ? await client.post(path, body, { ...options, headers: { "Content-Type": contentType } })
          : await client.get(path, options);
      responseData = answer.data;
    } catch (error) {
      const answer = error instanceof HttpError ? error.response : undefined;
      throw new IndexerError(chain, tag, {
        status: answer?.status ?? (is429Error(error) ? 429 : undefined),
        responseText: textOf(answer?.data),
        retryAfterMs: indexer.honorsRetryAfter
          ? parseRetryAfter(answer?.headers["retry-after"])
          : undefined,
        cause: error,
      });
    }
    // A page of whatever stands before the indexer is no answer: the next address may have one.
    if (!asText && typeof responseData !== "object") throw new IndexerError(chain, tag);
    return responseData;
  };

  const assertChain = (networkMode: NetworkMode, url: string) => {
    const expected = genesisCheck.expected(networkMode);
    return chainChecks.assert(`${expected}|${url}`, expected, async () =>
      genesisCheck.read(
        await with429Retry(
          () => exchange(url, genesisCheck.tag, genesisCheck),
          `${logName}:${genesisCheck.tag}`,
        ),
      ),
    );
  };

  const isFinal = ({ status = 0 }: IndexerError) =>
    status === 429 ? stopsAtRateLimit : status >= 400 && status < 500;

  return {
    /** The answer of the first address that gives one. Check it before use. */
    async request(
      networkMode: NetworkMode,
      tag: string,
      request: IndexerRequest,
    ): Promise<unknown> {
      const candidates = request.url === undefined ? urls(networkMode) : [request.url];
      if (candidates[0] === undefined) throw new Error(`Missing ${logName} API URL`);
      pause?.check(tag, candidates[0]);
      let failure: unknown;
      let mayHaveArrived = false;
      for (const url of candidates) {
        try {
          await assertChain(networkMode, url);
        } catch (error) {
          failure = error;
          continue;
        }
        try {
          const answer = await with429Retry(
            () => exchange(url, tag, request),
            `${logName}:${tag}`,
            schedule,
          );
          pause?.ended(tag, url);
          return answer;
        } catch (error) {
          if (!(error instanceof IndexerError)) throw error;
          pause?.ended(tag, url, error);
          error.mayHaveArrivedBefore = mayHaveArrived;
          if (isFinal(error)) throw error;
          failure = error;
          mayHaveArrived = true;
        }
      }
      throw failure;
    },
    forgetChainChecks: chainChecks.forget,
  };
}
