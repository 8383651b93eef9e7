// The relay's interface for Thorchain orders. Every request is signed with the account's key on Ethereum, by which the
// relay knows its owner.
import { readAnswer } from "@/base/answers/readAnswer";
import {
  anything,
  count,
  flag,
  listOf,
  number,
  record,
  text,
  type ReadBy,
} from "@/base/answers/readers";
import { retry } from "@/base/async/retry";
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpOptions } from "@/base/http/httpClient";
import { HttpFailure } from "@/base/http/httpFailure";
import { createSwapRelayClient } from "@/otherassets/endpoints/serviceClients";
import { rawAmount } from "../../relay/order";
import type { SwapRequestSigner } from "../../relay/requestSigning";
import { getSigned, postSigned, runWithSwapCreateTimeout } from "../../relay/swapRelayClient";
import { feeLines, thorchainOrder, type ThorchainOrder } from "./thorchainOrder";

const BASE = "/swap/thorchain";
const ORDERS = `${BASE}/orders`;
const ORDERS_AT_ONCE = 50;
const CANCEL_AGAIN_AFTER_MS = 400;

const counterAsset = record(
  {
    chain: text,
    symbol: text,
    /** False while the pair can't be traded. */
    available: flag,
  },
  {
    decimals: count,
    /** Why it can't be: a code. */
    reason: text,
  },
);
export type ThorchainCounterAsset = ReadBy<typeof counterAsset>;

/** Amounts in base units. */
const thorchainQuote = record(
  {
    quote_id: text,
    expires_at: text,
    estimated_out: rawAmount,
    minimum_out: rawAmount,
  },
  {
    fee_lines: feeLines,
    /** Of the coin: held back for the network's fee. */
    gas_reserve: rawAmount,
    coin: record({}, { decimals: count }),
    /** For which the quote holds: the text of the question. */
    amount_in: anything,
    // Within which range the market hardly moves. Its readers know in which forms that comes.
    recommended_min_amount_in: anything,
    recommended_max_amount_in: anything,
    recommended_decimals: anything,
    price_impact_bps: anything,
  },
);
export type ThorchainQuote = ReadBy<typeof thorchainQuote>;

/** How a buy's coin is to be paid in. Whoever pays checks it against the order first. */
const customerDeposit = record(
  {},
  {
    chain: text,
    family: text,
    /** The router on EVM chains, else the vault. */
    to: text,
    value: rawAmount,
    memo: text,
    /** In seconds since 1970; a later deposit is void. */
    deposit_expiry: number,
    // EVM
    data: text,
    chain_id: number,
    gas: rawAmount,
    // Bitcoin and Zcash
    change_address: text,
    change_before_memo: flag,
    /** The relay's own reading of all that. */
    decoded: record(
      {},
      {
        router: text,
        vault: text,
        asset: text,
        amount: rawAmount,
        memo: text,
        destination_deposit_address: text,
        limit_1e8: rawAmount,
      },
    ),
  },
);
export type ThorchainCustomerDeposit = ReadBy<typeof customerDeposit>;

export type ThorchainKind = "tovi_sell" | "tovi_buy";

export type ThorchainQuoteRequest = {
  kind: ThorchainKind;
  coin_chain: string;
  /** In base units of what is paid in. */
  amount_in: string;
  platform: string;
};

export type ThorchainCreateRequest = {
  kind: ThorchainKind;
  quote_id: string;
  /** The same for every try to make one order. */
  client_key: string;
  coin_chain: string;
  /** The user's own on the coin's chain. */
  coin_address: string;
  /** The account's short address: of a buy. */
  user_norvane_address?: string;
  /** And of a sell. */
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

const pathOf = (orderId: string) => `${ORDERS}/${encodeURIComponent(orderId)}`;

/** An answer about another order is none. */
function readOrder(answer: unknown, orderId: string): ThorchainOrder {
  const order = readAnswer(thorchainOrder, answer);
  if (order.id !== orderId) throw new Error("SWAP_ORDER_ID_MISMATCH");
  return order;
}

export const getThorchainCounterAssets = async (
  networkMode: NetworkMode,
  signer: Signer,
): Promise<ThorchainCounterAsset[]> =>
  readAnswer(listOf(counterAsset), await get(networkMode, signer, `${BASE}/counter-assets`));

export const createThorchainQuote = async (
  networkMode: NetworkMode,
  signer: Signer,
  body: ThorchainQuoteRequest,
): Promise<ThorchainQuote> =>
  readAnswer(thorchainQuote, await post(networkMode, signer, `${BASE}/quote`, body));

/** The relay may have made the order also when the time is up. */
export const createThorchainOrder = (
  networkMode: NetworkMode,
  signer: Signer,
  body: ThorchainCreateRequest,
): Promise<ThorchainOrder> =>
  runWithSwapCreateTimeout(async (signal) =>
    readAnswer(thorchainOrder, await post(networkMode, signer, ORDERS, body, { signal })),
  );

type OrderList = { orders: ThorchainOrder[]; next_cursor: string };
const orderPage = record({ orders: listOf(thorchainOrder) }, { next_cursor: text });

/** What can't be read counts as an empty page. */
export function parseThorchainOrderList(answer: unknown): OrderList {
  const bare = listOf(thorchainOrder)(answer);
  return { orders: [], next_cursor: "", ...(bare ? { orders: bare } : orderPage(answer)) };
}

/** The newest orders of the signing address. */
export const getThorchainOrders = async (
  networkMode: NetworkMode,
  signer: Signer,
  { limit = ORDERS_AT_ONCE, cursor }: { limit?: number; cursor?: string } = {},
): Promise<OrderList> => {
  const params = { limit, cursor: cursor || undefined };
  return parseThorchainOrderList(await get(networkMode, signer, ORDERS, { params }));
};

export const getThorchainOrder = async (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
): Promise<ThorchainOrder> => readOrder(await get(networkMode, signer, pathOf(orderId)), orderId);

export const getThorchainCustomerDeposit = async (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
): Promise<ThorchainCustomerDeposit> =>
  readAnswer(
    customerDeposit,
    await get(networkMode, signer, `${pathOf(orderId)}/customer-deposit`),
  );

export const reportThorchainCustomerDeposit = async (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
  txHash: string,
): Promise<ThorchainOrder> => {
  const path = `${pathOf(orderId)}/customer-deposit`;
  return readOrder(await post(networkMode, signer, path, { tx_hash: txHash }), orderId);
};

const mayCancelAgain = (error: unknown): boolean =>
  error instanceof HttpFailure &&
  (error.status === 500 || error.code === "ERR_NETWORK" || error.code === "ETIMEDOUT");

export const cancelThorchainOrder = (
  networkMode: NetworkMode,
  signer: Signer,
  orderId: string,
): Promise<ThorchainOrder> => {
  // Without a body there is nothing to name the type of.
  const options = { headers: { "Content-Type": undefined } };
  const cancel = () => post(networkMode, signer, `${pathOf(orderId)}/cancel`, undefined, options);
  return retry(async () => readOrder(await cancel(), orderId), {
    delays: [CANCEL_AGAIN_AFTER_MS],
    when: mayCancelAgain,
  });
};
