// Reads an address's transfers on Tron from the history service, page by page.
import { TronWeb } from "tronweb";
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { NetworkMode } from "@/base/config/networkModes";
import { TRON_TX_STATUS } from "../../assets/historyMatch";
import { getAssetFromOfficialContract, hasTokenContractAddress } from "../../assets/tokenContracts";
import { otherAssetsSection } from "../../endpoints/urls";
import { createTronHttpClient } from "../../endpoints/serviceClients";
import type { OtherAssetsHistoryRow } from "../historyRow";
import { with429Retry } from "../request";

export const TRON_TX_PAGE_LIMIT = 200;

export type TronHistoryPage = {
  /** In the order of the response. */
  txs: OtherAssetsHistoryRow[];
  /** How many items the response had, including those that didn't become rows. */
  rawCount: number;
  /** In ms. */
  oldestRawTimestamp?: number;
  /** The cursor for the next page. */
  fingerprint?: string;
};

type Fields = Record<string, unknown>;
const listOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.map(fieldsOf) : []);
const textOf = (value: unknown): string =>
  typeof value === "string" || typeof value === "number" ? String(value) : "";

const base58 = (hex: unknown): string => {
  const text = textOf(hex);
  return text && (TronWeb.address.fromHex(text) as string);
};

const timeOf = (item: Fields): number | undefined => {
  const time = item.block_timestamp ?? fieldsOf(item.raw_data).timestamp;
  return typeof time === "number" && Number.isFinite(time) ? time : undefined;
};

type Row = Omit<OtherAssetsHistoryRow, "uniqueId" | "transferType"> & { to: string };

/**
 * A transfer from the address to itself counts as sent and received. One that doesn't name the address at all counts as
 * received.
 */
function directionsOf({ from, to }: Row, address: string): ("send" | "receive")[] {
  const isMe = (party: string) => party.toUpperCase() === address.toUpperCase();
  if (!isMe(from)) return ["receive"];
  return isMe(to) ? ["send", "receive"] : ["send"];
}

function coinRows(item: Fields, contracts: Fields[], address: string): OtherAssetsHistoryRow[] {
  const txId = textOf(item.txID);
  const [result] = listOf(item.ret);
  return contracts
    .filter(({ type }) => type === "TransferContract")
    .flatMap((contract) => {
      const value = fieldsOf(fieldsOf(contract.parameter).value);
      const row: Row = {
        txId,
        blockNum: textOf(item.blockNumber),
        blockTimestamp: new Date(timeOf(item) ?? Date.now()).toISOString(),
        from: base58(value.owner_address),
        to: base58(value.to_address),
        value: textOf(value.amount) || "0",
        asset: "trx",
        network: "tron",
        decimal: 6,
        symbol: "TRX",
        status: textOf(result?.contractRet) || TRON_TX_STATUS.CONFIRMED,
      };
      return directionsOf(row, address).map((transferType) => ({
        ...row,
        uniqueId: `${txId}:${transferType}`,
        transferType,
      }));
    });
}

function tokenRows(
  item: Fields,
  address: string,
  networkMode: NetworkMode,
): OtherAssetsHistoryRow[] {
  const kind = textOf(item.type ?? item.event_type ?? item.eventName);
  const isTransfer = kind === "" || kind.toLowerCase() === "transfer";
  const { address: token, decimals, symbol } = fieldsOf(item.token_info);
  const contractAddress = textOf(token);
  // The service lists some tokens without their contract. Skip these: failing would hide the rest of the history, and a
  // row without a contract counts as TRX.
  if (!isTransfer || !hasTokenContractAddress(contractAddress)) return [];
  const txId = textOf(item.transaction_id);
  const time = timeOf(item);
  const row: Row = {
    txId,
    blockNum: "",
    blockTimestamp: new Date(time ?? Date.now()).toISOString(),
    from: textOf(item.from),
    to: textOf(item.to),
    value: textOf(item.value),
    asset: getAssetFromOfficialContract(networkMode, "tron", contractAddress, otherAssetsSection()),
    network: "tron",
    decimal: Number(decimals ?? 0),
    contractAddress,
    symbol: typeof symbol === "string" ? symbol : undefined,
    status: TRON_TX_STATUS.CONFIRMED,
  };
  return directionsOf(row, address).map((transferType) => ({
    ...row,
    uniqueId: [txId, transferType, contractAddress, row.from, row.to, row.value, time].join(":"),
    transferType,
  }));
}

/** Lists TRX transfers, or token transfers if `standard` is "trc20". The two timestamps are in ms, and ignored if 0. */
export async function getTronTransactions(
  networkMode: NetworkMode,
  address: string,
  minTimestamp?: number,
  standard?: "trc20",
  maxTimestamp = 0,
  limit = TRON_TX_PAGE_LIMIT,
  contractAddress?: string,
  fingerprint?: string,
): Promise<TronHistoryPage> {
  const client = createTronHttpClient(networkMode);
  const params = {
    order_by: "block_timestamp,desc",
    limit: Math.min(Math.max(limit, 1), TRON_TX_PAGE_LIMIT),
    min_timestamp: minTimestamp || undefined,
    max_timestamp: maxTimestamp > 0 ? maxTimestamp : undefined,
    contract_address:
      standard && hasTokenContractAddress(contractAddress) ? contractAddress : undefined,
    fingerprint: fingerprint || undefined,
  };
  const { data } = await with429Retry(
    () => client.get(`/v1/accounts/${address}/transactions/${standard ?? ""}`, { params }),
    "trongrid:accountTransactions",
  );
  const answer = fieldsOf(data);
  if (typeof data !== "object" || answer.success === false) {
    throw new Error("The Tron history can't be read");
  }
  const items = listOf(answer.data);
  const times = items.map(timeOf).filter((time) => time !== undefined);
  return {
    txs: items.flatMap((item) => {
      const contracts = listOf(fieldsOf(item.raw_data).contract);
      return contracts.length > 0
        ? coinRows(item, contracts, address)
        : tokenRows(item, address, networkMode);
    }),
    rawCount: items.length,
    oldestRawTimestamp: times.length > 0 ? Math.min(...times) : undefined,
    fingerprint: textOf(fieldsOf(answer.meta).fingerprint) || undefined,
  };
}
