// The rewards that the swap relay pays for large swaps of the dollar token. Anybody may read them.
import { readAnswer } from "@/base/answers/readAnswer";
import {
  count,
  filledText,
  flag,
  listOf,
  mapOf,
  number,
  record,
  text,
  type Schema,
  type ReadBy,
} from "@/base/answers/readers";
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpOptions } from "@/base/http/httpClient";
import { createSwapRelayClient } from "@/otherassets/endpoints/serviceClients";
import { warned } from "@/swap/relay/swapRelayClient";
import { amountText } from "../buy/purchaseOptions";

const airdropRule = record(
  {},
  {
    /** How many rewards one account can get. */
    max_claims: number,
    reward_amount: amountText,
    reward_asset: text,
    /** The smallest swap that earns one: to be read, and in the token's base units. */
    threshold_tovi: amountText,
    threshold_tovi_raw: amountText,
  },
);
export type AirdropRule = ReadBy<typeof airdropRule>;

const airdropConfig = record(
  {},
  {
    enabled: flag,
    /** Whose swaps earn rewards. */
    tovi: record({}, { identifier: text, symbol: text, decimals: count }),
    buy: airdropRule,
    /** By the chain of the stablecoin. */
    sell: record({}, { chains: mapOf(airdropRule) }),
  },
);
export type AirdropConfig = ReadBy<typeof airdropConfig>;

/** What has become of one swap's reward. */
const airdropResult = record(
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
export type AirdropResult = ReadBy<typeof airdropResult>;

const airdropRecord = record(
  {
    id: filledText,
    /** "pending", "success" or "failed". */
    status: text,
    reward: record({ chain: text, asset: text, amount: amountText }, { network: text }),
  },
  {
    /** "buy_tovi", or a sell. */
    direction: text,
    triggered_at: text,
    reward_tx_hash: text,
    // These three only when a single one is asked for.
    completed_at: text,
    explorer_url: text,
    swap_id: text,
  },
);
export type AirdropRecord = ReadBy<typeof airdropRecord>;

export type AirdropHistoryParams = { norvane_address: string; limit: number; status: string };

const BASE = "/swap/airdrop";

/** `call` names it in the log, without the ids that `about` has. */
const read = async <T>(
  networkMode: NetworkMode,
  reader: Schema<T>,
  { path, call = path, params }: { path: string; call?: string; params?: HttpOptions["params"] },
  about?: object,
): Promise<T> => {
  const request = createSwapRelayClient(networkMode).get(`${BASE}${path}`, { params });
  return readAnswer(reader, (await warned(`GET ${BASE}${call}`, request, about)).data);
};

export const getAirdropConfig = (networkMode: NetworkMode): Promise<AirdropConfig> =>
  read(networkMode, airdropConfig, { path: "/config" });

/** Answered 409 while nothing is decided, and 400 or 404 where there is no reward. */
export const getAirdropResult = (
  networkMode: NetworkMode,
  swapId: string,
): Promise<AirdropResult> =>
  read(
    networkMode,
    airdropResult,
    { path: `/${encodeURIComponent(swapId)}`, call: "/:swapId" },
    { swapId },
  );

const history = record({ items: listOf(airdropRecord) });

export const getAirdropHistory = (
  networkMode: NetworkMode,
  params: AirdropHistoryParams,
): Promise<{ items: AirdropRecord[] }> => read(networkMode, history, { path: "/history", params });

export const getAirdropDetail = (
  networkMode: NetworkMode,
  airdropId: string,
  norvaneAddress: string,
): Promise<AirdropRecord> =>
  read(
    networkMode,
    airdropRecord,
    {
      path: `/history/${encodeURIComponent(airdropId)}`,
      call: "/history/:id",
      params: { norvane_address: norvaneAddress },
    },
    { airdropId },
  );
