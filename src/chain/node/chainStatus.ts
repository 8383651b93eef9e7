// What a network reports about itself. It may be a network that the user has just typed in.
import { parseResponse } from "@/base/validation/parseResponse";
import { count, number, record, type Infer } from "@/base/validation/schemas";
import { ENV_CONFIG } from "@/base/config/env";
import type { CustomizedNetwork, NetworkMode } from "@/base/config/networkModes";
import { getApiKeyCustomNetwork } from "@/base/http/customNetwork";
import { dynamicHttpClient, requestUrl } from "@/base/http/httpClient";
import { logEveryRequest } from "@/base/http/requestLog";
import { getChainStatisticsBaseURL } from "@/base/network/endpoints";
import { useUserStore } from "@/user/accounts/useUserStore";
import { baseAPIBody, KELV_METHODS } from "./methods";
import { errorInResponse } from "./toApiError";

const summaryClient = dynamicHttpClient(undefined, undefined, { ended: logEveryRequest });

const summarySchema = record({
  /** `avgBlockTimeLast1k`: average seconds per block, over the last thousand blocks. */
  payload: record({}, { avgBlockTimeLast1k: number }),
});
type ChainSummary = Infer<typeof summarySchema>;

export async function getSummary(
  networkMode: NetworkMode = useUserStore.getState().currentAccountNetworkMode,
): Promise<ChainSummary> {
  const baseURL = `${getChainStatisticsBaseURL(networkMode)}/v2`;
  return parseResponse(
    summarySchema,
    (await summaryClient.get("/summary", { baseURL, networkMode })).data,
  );
}

export type NetworkDescription = Pick<CustomizedNetwork, "name" | "rpcUrl" | "appID" | "nnsUrl">;

const statusSchema = record({}, { chainId: count, latestBlockHeight: count });
type ChainStatus = Infer<typeof statusSchema>;

/**
 * Also rejects if the node reports an error with status 200. Otherwise, users could add a network that doesn't work.
 */
export async function chainStatus(network: NetworkDescription): Promise<ChainStatus> {
  const client = dynamicHttpClient();
  const key = await getApiKeyCustomNetwork(client, network);
  const answer = await client.post(
    // Build the URL exactly as later calls do. Otherwise, a URL that they can't use could pass this check.
    requestUrl({ baseURL: network.rpcUrl, path: "/v1/public" }),
    { ...baseAPIBody, method: KELV_METHODS.kelvsn_chainStatus, params: {} },
    {
      headers: {
        Authorization: `Token ${key ?? ""}`,
        "X-API-Key": ENV_CONFIG.CHAIN_STATUS_API_KEY,
      },
    },
  );
  const error = errorInResponse(answer);
  if (error) throw error;
  return parseResponse(statusSchema, (answer.data as { result?: unknown } | undefined)?.result);
}
