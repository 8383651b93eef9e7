// What a network tells of itself. It may be one that the user has just typed in.
import { readAnswer } from "@/app/base/answers/readAnswer";
import { count, number, record, type ReadBy } from "@/app/base/answers/readers";
import { ENV_CONFIG } from "@/app/base/config/env";
import type { CustomizedNetwork, NetworkMode } from "@/app/base/config/networkModes";
import { getApiKeyCustomNetwork } from "@/app/base/http/customNetwork";
import { dynamicHttpClient } from "@/app/base/http/httpClient";
import { logEveryRequest } from "@/app/base/http/requestLog";
import { getChainStatisticsBaseURL } from "@/app/base/network/endpoints";
import { getInformationURL } from "@/app/base/network/serviceAddress";
import { useUserStore } from "../accounts/useUserStore";
import { refusalIn } from "./apiFailures";
import { baseAPIBody, KELV_METHODS } from "./methods";

const summaryClient = dynamicHttpClient(undefined, undefined, { ended: logEveryRequest });

const summary = record({
  /** `avgBlockTimeLast1k`: seconds a block took, over the last thousand. */
  payload: record({}, { avgBlockTimeLast1k: number }),
});
type ChainSummary = ReadBy<typeof summary>;

export async function getSummary(
  networkMode: NetworkMode = useUserStore.getState().currentAccountNetworkMode,
): Promise<ChainSummary> {
  const baseURL = `${getChainStatisticsBaseURL(networkMode)}/v2`;
  return readAnswer(summary, (await summaryClient.get("/summary", { baseURL, networkMode })).data);
}

export type NetworkDescription = Pick<CustomizedNetwork, "name" | "rpcUrl" | "appID" | "nnsUrl">;

const status = record({}, { chainId: count, latestBlockHeight: count });
type ChainStatus = ReadBy<typeof status>;

/** Fails when the network refuses: a node that gives no status is none. */
export async function chainStatus(network: NetworkDescription): Promise<ChainStatus> {
  const { baseURL, path } = getInformationURL(network.rpcUrl);
  const client = dynamicHttpClient(baseURL);
  const key = await getApiKeyCustomNetwork(client, network);
  const answer = await client.post(
    `${path}v1/public`,
    { ...baseAPIBody, method: KELV_METHODS.kelvsn_chainStatus, params: {} },
    {
      headers: {
        Authorization: `Token ${key ?? ""}`,
        "X-API-Key": ENV_CONFIG.CHAIN_STATUS_API_KEY,
      },
    },
  );
  const refusal = refusalIn(answer);
  if (refusal) throw refusal;
  return readAnswer(status, (answer.data as { result?: unknown } | undefined)?.result);
}
