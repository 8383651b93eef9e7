// The relay's API for Thorchain orders. Every request is signed with the account's Ethereum key, which tells the relay
// whose orders they are.
import { parseResponse } from "@/base/validation/parseResponse";
import {
  anything,
  count,
  flag,
  listOf,
  number,
  record,
  text,
  type Infer,
} from "@/base/validation/schemas";
import { retry } from "@/base/async/retry";
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpOptions } from "@/base/http/httpClient";
import { HttpError } from "@/base/http/httpError";
import { createSwapRelayClient } from "@/otherassets/endpoints/serviceClients";
import { rawAmountSchema } from "../../relay/order";
import type { SwapRequestSigner } from "../../relay/requestSigning";
import { getSigned, postSigned, runWithSwapCreateTimeout } from "../../relay/swapRelayClient";
import { feeLinesSchema, thorchainOrderSchema, type ThorchainOrder } from "./thorchainOrder";

const BASE_PATH = "/swap/thorchain";
const ORDERS_PATH = `${BASE_PATH}/orders`;
const ORDERS_PER_PAGE = 50;
const CANCEL_RETRY_DELAY_MS = 400;

const counterAssetSchema = record(
  {
    chain: text,
    symbol: text,
    /** False while the pair can't be traded. */
    available: flag,
  },
  {
    decimals: count,
    /** A code that says why the pair can't be traded. */
    reason: text,
  },
);
export type ThorchainCounterAsset = Infer<typeof counterAssetSchema>;

/** Amounts are in base units. */
const thorchainQuoteSchema = record(
  {
    quote_id: text,
    expires_at: text,
    estimated_out: rawAmountSchema,
    minimum_out: rawAmountSchema,
  },
  {
    fee_lines: feeLinesSchema,
    /** How much of the coin is held back for the network fee. */
    gas_reserve: rawAmountSchema,
    coin: record({}, { decimals: count }),
    /** The amount that the quote is for, as sent in the request. */
    amount_in: anything,
    // The range of amounts that hardly move the price, and the price impact of this quote. The relay sends these fields
    // in several formats, which `readThorchainPriceImpactWarning` handles.
    recommended_min_amount_in: anything,
    recommended_max_amount_in: anything,
    recommended_decimals: anything,
    price_impact_bps: anything,
  },
);
export type ThorchainQuote = Infer<typeof thorchainQuoteSchema>;

/** The relay's instructions for paying a buy's coin. They must be checked against the order before anything is paid. */
const customerDepositSchema = record(
  {},
  {
    chain: text,
    family: text,
    /** The router on EVM chains, otherwise the vault. */
    to: text,
    value: rawAmountSchema,
    memo: text,
    /** Unix time in seconds. Later deposits don't count. */
    deposit_expiry: number,
    // EVM
    data: text,
    chain_id: number,
    gas: rawAmountSchema,
    // Bitcoin and Zcash
    change_address: text,
    change_before_memo: flag,
    /** The relay's own decoded copy of the instructions. */
    decoded: record(
      {},
      {
        router: text,
        vault: text,
        asset: text,
        amount: rawAmountSchema,
        memo: text,
        destination_deposit_address: text,
        limit_1e8: rawAmountSchema,
      },
    ),
  },
);
export type ThorchainCustomerDeposit = Infer<typeof customerDepositSchema>;

export type ThorchainKind = "tovi_sell" | "tovi_buy";

export type ThorchainQuoteRequest = {
  kind: ThorchainKind;
  coin_chain: string;
  /** In base units of the asset that the user pays. */
  amount_in: string;
  platform: string;
};

export type ThorchainCreateRequest = {
  kind: ThorchainKind;
  quote_id: string;
  /** Lets the relay recognize a retry, so that it doesn't create a second order. */
  client_key: string;
  coin_chain: string;
  /** The user's address on the coin's chain. */
  coin_address: string;
  /** For a buy, the account's short address. */
  user_norvane_address?: string;
  /** For a sell, the account's short address. */
  payer_norvane_address?: string;
  platform: string;
};

type Signer = SwapRequestSigner;

const get = (networkMode: NetworkMode, signer: Signer, path: string, options?: HttpOptions) =>
  getSigned(createSwapRelayClient(networkMode), path, signer, options);

const post = (
  networkMode: NetworkMode,
  signer: Signer,
  path: string,
  body?: object,
  options?: HttpOptions,
) => postSigned(createSwapRelayClient(networkMode), path, body, signer, options);

const pathOf = (orderId: string) => `${ORDERS_PATH}/${encodeURIComponent(orderId)}`;

/** Throws if the response is about another order. */
function parseOrder(answer: unknown, orderId: string): ThorchainOrder {
  const order = parseResponse(thorchainOrderSchema, answer);
  if (order.id !== orderId) throw new Error("SWAP_ORDER_ID_MISMATCH");
  return order;
}

export const getThorchainCounterAssets = async (
  networkMode: NetworkMode,
  signer: Signer,
): Promise<ThorchainCounterAsset[]> =>
  parseResponse(
    listOf(counterAssetSchema),
    await get(networkMode, signer, `${BASE_PATH}/counter-assets`),
  );

export const createThorchainQuote = async (
  networkMode: NetworkMode,
  signer: Signer,
  body: ThorchainQuoteRequest,
): Promise<ThorchainQuote> =>
  parseResponse(thorchainQuoteSchema, await post(networkMode, signer, `${BASE_PATH}/quote`, body));

/** If this times out, the relay may still have created the order. */
export const createThorchainOrder = (
  networkMode: NetworkMode,
  signer: Signer,
  body: ThorchainCreateRequest,
): Promise<ThorchainOrder> =>
  runWithSwapCreateTimeout(async (signal) =>
    parseResponse(
      thorchainOrderSchema,
      await post(networkMode, signer, ORDERS_PATH, body, { signal }),
    ),
  );

type OrderList = { orders: ThorchainOrder[]; next_cursor: string };
const orderPageSchema = record({ orders: listOf(thorchainOrderSchema) }, { next_cursor: text });

/** An invalid response counts as an empty page. */
export function parseThorchainOrderList(answer: unknown): OrderList {
  const bare = listOf(thorchainOrderSchema)(answer);
  return { orders: [], next_cursor: "", ...(bare ? { orders: bare } : orderPageSchema(answer)) };
}

/** A page of the signing address's orders. */
export const getThorchainOrders = async (
  networkMode: NetworkMode,
  signer: Signer,
  { limit = ORDERS_PER_PAGE, cursor }: { limit?: number; cursor?: string } = {},
): Promise<OrderList> => {
  const params = { limit, cursor: cursor || undefined };
  return parseThorchainOrderList(await get(networkMode, signer, ORDERS_PATH, { params }));
};

export const getThorchainOrder = async (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
): Promise<ThorchainOrder> => parseOrder(await get(networkMode, signer, pathOf(orderId)), orderId);

export const getThorchainCustomerDeposit = async (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
): Promise<ThorchainCustomerDeposit> =>
  parseResponse(
    customerDepositSchema,
    await get(networkMode, signer, `${pathOf(orderId)}/customer-deposit`),
  );

export const reportThorchainCustomerDeposit = async (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
  txHash: string,
): Promise<ThorchainOrder> => {
  const path = `${pathOf(orderId)}/customer-deposit`;
  return parseOrder(await post(networkMode, signer, path, { tx_hash: txHash }), orderId);
};

const mayCancelAgain = (error: unknown): boolean =>
  error instanceof HttpError &&
  (error.status === 500 || error.code === "ERR_NETWORK" || error.code === "ETIMEDOUT");

export const cancelThorchainOrder = (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
): Promise<ThorchainOrder> => {
  // A request without a body has no content type.
  const options = { headers: { "Content-Type": undefined } };
  const cancel = () => post(networkMode, signer, `${pathOf(orderId)}/cancel`, undefined, options);
  return retry(async () => parseOrder(await cancel(), orderId), {
    delays: [CANCEL_RETRY_DELAY_MS],
    when: mayCancelAgain,
  });
};
