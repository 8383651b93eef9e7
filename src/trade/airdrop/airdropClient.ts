// The rewards that the swap relay pays for large swaps of the dollar token. These requests need no signature.
import { parseResponse } from "@/base/validation/parseResponse";
import {
  count,
  nonEmptyText,
  flag,
  listOf,
  mapOf,
  number,
  record,
  text,
  type Schema,
  type Infer,
} from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpOptions } from "@/base/http/httpClient";
import { createSwapRelayClient } from "@/otherassets/endpoints/serviceClients";
import { withErrorLog } from "@/swap/relay/swapRelayClient";
import { amountText } from "../buy/purchaseOptions";

const airdropRuleSchema = record(
  {},
  {
    /** How many rewards one account can get. */
    max_claims: number,
    reward_amount: amountText,
    reward_asset: text,
    /** The smallest swap that earns a reward, in whole tokens and in base units. */
    threshold_tovi: amountText,
    threshold_tovi_raw: amountText,
  },
);
export type AirdropRule = Infer<typeof airdropRuleSchema>;

const airdropConfigSchema = record(
  {},
  {
    enabled: flag,
    /** The token whose swaps earn rewards. */
    tovi: record({}, { identifier: text, symbol: text, decimals: count }),
    buy: airdropRuleSchema,
    /** The rules for sells, by the stablecoin's chain. */
    sell: record({}, { chains: mapOf(airdropRuleSchema) }),
  },
);
export type AirdropConfig = Infer<typeof airdropConfigSchema>;

/** The status of one swap's reward. */
const airdropResultSchema = record(
  { status: text },
  {
    terminal: flag,
    poll_after_seconds: number,
    airdrop: record(
      {},
      {
        notification_id: text,
        reward_tx_hash: text,
        reward_amount: amountText,
        reward_asset: text,
        direction: text,
      },
    ),
  },
);
export type AirdropResult = Infer<typeof airdropResultSchema>;

const airdropRecordSchema = record(
  {
    id: nonEmptyText,
    /** "pending", "success" or "failed". */
    status: text,
    reward: record({ chain: text, asset: text, amount: amountText }, { network: text }),
  },
  {
    /** "buy_tovi" for a buy. Anything else is a sell. */
    direction: text,
    triggered_at: text,
    reward_tx_hash: text,
    // These three are only sent for a single reward, not in the history.
    completed_at: text,
    explorer_url: text,
    swap_id: text,
  },
);
export type AirdropRecord = Infer<typeof airdropRecordSchema>;

export type AirdropHistoryParams = { norvane_address: string; limit: number; status: string };

const BASE_PATH = "/swap/airdrop";

/** `call`: the path as logged, without IDs. `about`: the IDs to log with it. */
const fetchAirdrop = async <T>(
  networkMode: NetworkMode,
  schema: Schema<T>,
  { path, call = path, params }: { path: string; call?: string; params?: HttpOptions["params"] },
  about?: object,
): Promise<T> => {
  const request = createSwapRelayClient(networkMode).get(`${BASE_PATH}${path}`, { params });
  return parseResponse(
    schema,
    (await withErrorLog(`GET ${BASE_PATH}${call}`, request, about)).data,
  );
};

export const getAirdropConfig = (networkMode: NetworkMode): Promise<AirdropConfig> =>
  fetchAirdrop(networkMode, airdropConfigSchema, { path: "/config" });

/** Fails with 409 until the relay has decided about the reward, and with 400 or 404 if there isn't one. */
export const getAirdropResult = (
  networkMode: NetworkMode,
  swapId: string,
): Promise<AirdropResult> =>
  fetchAirdrop(
    networkMode,
    airdropResultSchema,
    { path: `/${encodeURIComponent(swapId)}`, call: "/:swapId" },
    { swapId },
  );

const historySchema = record({ items: listOf(airdropRecordSchema) });

export const getAirdropHistory = (
  networkMode: NetworkMode,
  params: AirdropHistoryParams,
): Promise<{ items: AirdropRecord[] }> =>
  fetchAirdrop(networkMode, historySchema, { path: "/history", params });

export const getAirdropDetail = (
  networkMode: NetworkMode,
  airdropId: string,
  norvaneAddress: string,
): Promise<AirdropRecord> =>
  fetchAirdrop(
    networkMode,
    airdropRecordSchema,
    {
      path: `/history/${encodeURIComponent(airdropId)}`,
      call: "/history/:id",
      params: { norvane_address: norvaneAddress },
    },
    { airdropId },
  );
