import { fieldsOf } from "@/base/validation/fieldsOf";
import { ENV_CONFIG } from "@/base/config/env";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { HttpError } from "@/base/http/httpError";
import { sendLegacyRequest } from "@/chain/node/legacyHttpClient";
import { isTestnet } from "../contracts/addresses";

/** Whose KELV the bridge takes and gives. User-added networks share the test net's bridge, but not its coins. */
export const bridgedNetwork = (networkMode: NetworkMode): NetworkMode =>
  isTestnet(networkMode) ? DEFAULT_NETWORK_MODE.TEST_NET_2 : DEFAULT_NETWORK_MODE.MAIN_NET;

/** Where KELV for the bridge goes: one of the addresses that the node names, or none. */
export async function readTreasuryAddress(networkMode: NetworkMode): Promise<string | undefined> {
  const body = { jsonrpc: "2.0", id: 10, method: "kelvsn_wkelvBridgeInfo", params: {} };
  let answer: unknown;
  try {
    answer = await sendLegacyRequest(
      {
        verb: "post",
        path: "/v2/public",
        body,
        networkMode: bridgedNetwork(networkMode),
      },
      { "X-API-Key": ENV_CONFIG.PUBLIC_CHAIN_TOKEN },
    );
  } catch (error) {
    const status = error instanceof HttpError ? error.response?.status : undefined;
    // The node's refusal of the method itself names no address, like an empty list.
    if (status !== undefined && status < 300) return undefined;
    if (status === undefined) throw error;
    throw new Error(`Failed to fetch treasury addresses (${status})`, { cause: error });
  }
  const { kelvTreasuryAddresses } = fieldsOf(fieldsOf(answer).result);
  const addresses = Array.isArray(kelvTreasuryAddresses)
    ? kelvTreasuryAddresses.filter((one): one is string => typeof one === "string")
    : [];
  return addresses[Math.floor(Math.random() * addresses.length)];
}
