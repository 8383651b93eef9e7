import { fieldsOf } from "@/base/validation/fieldsOf";
import { ENV_CONFIG } from "@/base/config/env";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { HttpError } from "@/base/http/httpError";
import { sendLegacyRequest } from "@/chain/node/legacyHttpClient";
import { isTestnet } from "../contracts/addresses";

/**
 * The Norvane network that the bridge works with. User-added networks share the testnet's bridge, but not its coins.
 */
export const bridgedNetwork = (networkMode: NetworkMode): NetworkMode =>
  isTestnet(networkMode) ? DEFAULT_NETWORK_MODE.TEST_NET_2 : DEFAULT_NETWORK_MODE.MAIN_NET;

/** Picks one of the addresses that accept KELV for the bridge. Undefined if the node lists none. */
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
    // If the node responds with an error instead of a list, there's no address either.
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
