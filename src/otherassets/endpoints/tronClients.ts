// Clients of Tron's nodes. Load this module only where Tron is used: the library behind it is large.
import { providers, TronWeb } from "tronweb";
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { NetworkMode } from "@/base/config/networkModes";
import { dynamicHttpClient, type HttpClient } from "@/base/http/httpClient";
import { with429Retry } from "../chains/request";
import { getTronNodeUrl } from "./urls";
import { requireHistoryUrl, tronHeaders } from "./serviceClients";

/** Nobody can be reached there: requests go through the app's own web client. */
const DUMMY_URL = "http://node.invalid";

/**
 * Nodes tell their own failures with a good status. The library would take them for empty answers: no coins, no such
 * transaction.
 */
function requireValidResponse(answer: unknown): object {
  const { Error: message } = fieldsOf(answer);
  if (typeof answer === "object" && answer !== null && message === undefined) return answer;
  throw new Error(typeof message === "string" ? message : "The Tron node's answer can't be read");
}

class NodeProvider extends providers.HttpProvider {
  readonly client: HttpClient;

  constructor(url: string | undefined) {
    super(DUMMY_URL);
    this.client = dynamicHttpClient(url, tronHeaders(), {
      prepare: (request) => ({ ...request, withCredentials: false }),
    });
  }

  override async request<T>(path: string, payload: object = {}, method = "get"): Promise<T> {
    const call = () =>
      method.toLowerCase() === "post"
        ? this.client.post(path, payload)
        : this.client.get(path, { params: payload as Record<string, string> });
    const { data } = await with429Retry(call, `tron:${path}`);
    return requireValidResponse(data) as T;
  }
}

function clientOf(url: string | undefined, privateKey?: string): TronWeb {
  const node = new NodeProvider(url);
  return new TronWeb({ fullNode: node, solidityNode: node, eventServer: node, privateKey });
}

/** `privateKey` without "0x", for a client that signs. */
export const createTronPublicClient = (networkMode: NetworkMode, privateKey?: string): TronWeb =>
  clientOf(getTronNodeUrl(networkMode), privateKey);

/** The node behind the history service. */
export const createTronGridPublicClient = (networkMode: NetworkMode): TronWeb =>
  clientOf(requireHistoryUrl(networkMode, "tron"));
