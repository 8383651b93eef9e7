import { dynamicHttpClient, type HttpOptions } from "@/base/http/httpClient";
import type { HttpResponse } from "@/base/http/httpError";

const client = dynamicHttpClient(undefined, { Accept: "application/json" });

type Options = Pick<HttpOptions, "headers" | "signal"> & {
  /** Is posted; without it the merchant is only asked. */
  body?: object;
};

/**
 * The one way to a merchant. What he says decides about money: it comes fresh, from his own address alone, and no cookie
 * goes there. Nothing of it is logged, for the headers may hold the session's token.
 */
export function callMerchant(
  url: string,
  { body, ...options }: Options = {},
): Promise<HttpResponse> {
  const all = { ...options, withCredentials: false, refusesRedirects: true };
  return body ? client.post(url, body, all) : client.get(url, all);
}
