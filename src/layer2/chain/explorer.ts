// The layer-2 chain's block explorer, which knows the past of an address.
import { readAnswer } from "@/base/answers/readAnswer";
import {
  anything,
  count,
  decimalText,
  filledText,
  listOf,
  mapOf,
  mapped,
  record,
  text,
  textLike,
  type Schema,
  type ReadBy,
} from "@/base/answers/readers";
import type { NetworkMode } from "@/base/config/networkModes";
import { dynamicHttpClient } from "@/base/http/httpClient";
import { HttpFailure } from "@/base/http/httpFailure";
import { getVexaExplorerApiUrl } from "@/base/network/vexaNetwork";

const party = record({ hash: textLike(/^0x[0-9a-f]{40}$/i) });
const hash = textLike(/^0x[0-9a-f]{64}$/i);

/** "18", or 18. */
const digits = mapped(decimalText, (decimal) => count(Number(decimal)));

const transaction = record(
  { hash, from: party },
  {
    /** Missing where a contract was made. */
    to: party,
    /** In wei. */
    value: text,
    timestamp: filledText,
    transaction_types: listOf(text),
    /** "ok" or "error"; missing while it waits for its block. */
    status: text,
    fee: record({}, { value: text }),
    block_number: count,
  },
);
export type VexaTransaction = ReadBy<typeof transaction>;

const tokenTransfer = record(
  { tx_hash: hash, from: party },
  {
    to: party,
    log_index: count,
    token: record({}, { symbol: text }),
    /** In base units. */
    total: record({}, { value: text, decimals: digits }),
    timestamp: filledText,
  },
);
export type VexaTokenTransfer = ReadBy<typeof tokenTransfer>;

/** The query of a further page, as the page before it gave it. */
export type VexaPageParams = Partial<Record<string, unknown>>;
export type VexaPage<Item> = { items: Item[]; next_page_params?: VexaPageParams };

const pageOf = <Item>(item: Schema<Item>): Schema<VexaPage<Item>> =>
  record({ items: listOf(item) }, { next_page_params: mapOf(anything) });

const client = dynamicHttpClient();

async function read<T>(
  networkMode: NetworkMode,
  path: string,
  reader: Schema<T>,
  { what, query }: { what: string; query?: VexaPageParams },
): Promise<T> {
  const written =
    query &&
    new URLSearchParams(Object.entries(query).map(([name, value]) => [name, String(value)]));
  const address = `${getVexaExplorerApiUrl(networkMode)}${path}${written ? `?${written}` : ""}`;
  try {
    const answer = await client.get(address, {
      withCredentials: false,
      // With headers of its own a browser would ask the explorer for leave first.
      headers: { "Content-Type": undefined, "Cache-Control": undefined },
    });
    return readAnswer(reader, answer.data);
  } catch (error) {
    if (!(error instanceof HttpFailure) || error.code !== "ERR_BAD_STATUS") throw error;
    throw new Error(`Failed to fetch ${what}: ${error.response?.statusText ?? ""}`);
  }
}

type Asked = { address: string; networkMode: NetworkMode; pageParams?: VexaPageParams };

export const fetchVexaTransactionHistory = async ({ address, networkMode, pageParams }: Asked) =>
  read(networkMode, `/addresses/${address}/transactions`, pageOf(transaction), {
    what: "transaction history",
    query: pageParams,
  });

export const fetchVexaTokenTransfers = async ({
  address,
  tokenAddress,
  networkMode,
  pageParams,
}: Asked & { tokenAddress: string }) =>
  read(networkMode, `/addresses/${address}/token-transfers`, pageOf(tokenTransfer), {
    what: "token transfers",
    query: { token: tokenAddress, ...pageParams },
  });

export const fetchVexaTransactionDetail = async ({
  txHash,
  networkMode,
}: {
  txHash: string;
  networkMode: NetworkMode;
}): Promise<VexaTransaction> =>
  read(networkMode, `/transactions/${txHash}`, transaction, { what: "transaction detail" });
