// The transfers of an address, page by page. A node lists only signatures; what each transaction moved is read
// one by one and remembered.
import type { NetworkMode } from "@/app/base/config/networkModes";
import { SOLANA_DECIMALS } from "../../addresses/solanaAddress";
import { createBoundedCache } from "../boundedCache";
import type { OtherAssetsHistoryRow } from "../historyRow";
import { fieldsOf, isCount } from "../unspentOutputs";
import { CONFIRMED } from "./solanaReads";
import { solanaRpc } from "./solanaRpc";

export const SOLANA_TX_PAGE_LIMIT = 30;
export const SOLANA_TX_STATUS = { SUCCESS: "SUCCESS", FAILED: "FAILED" } as const;
const READS_AT_ONCE = 5;

export type SolanaHistoryPage = {
  txs: OtherAssetsHistoryRow[];
  /** How many transactions the page lists, with or without a transfer. At the limit there may be older ones. */
  rawCount: number;
  /** Where the next older page begins. */
  oldestSignature?: string;
};

/** Which account an instruction of the system program pays, by its type. */
const RECEIVERS: Partial<Record<string, string>> = {
  transfer: "destination",
  transferWithSeed: "destination",
  createAccount: "newAccount",
  createAccountWithSeed: "newAccount",
};

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const textOf = (value: unknown): string => (typeof value === "string" ? value : "");

/** Undefined when nothing was moved. */
function amountOf(lamports: unknown): string | undefined {
  if (typeof lamports === "string") {
    return /^\d+$/.test(lamports) && lamports !== "0" ? lamports : undefined;
  }
  const isAmount = Number.isInteger(lamports) && (lamports as number) > 0;
  return isAmount ? String(BigInt(lamports as number)) : undefined;
}

/** What a parsed transaction sent from or to the address. A failed one has paid nobody. */
export function parseSolanaTransfers(
  signature: string,
  transaction: unknown,
  address: string,
): OtherAssetsHistoryRow[] {
  const { slot, blockTime, meta, transaction: body } = fieldsOf(transaction);
  const { err, innerInstructions } = fieldsOf(meta);
  const hasFailed = err != null;
  const instructions = [
    ...listOf(fieldsOf(fieldsOf(body).message).instructions),
    ...listOf(innerInstructions).flatMap((group) => listOf(fieldsOf(group).instructions)),
  ];
  const common = {
    txId: signature,
    blockNum: isCount(slot) ? String(slot) : "",
    ...(typeof blockTime === "number" && {
      blockTimestamp: new Date(blockTime * 1000).toISOString(),
    }),
    asset: "sol",
    network: "solana",
    decimal: SOLANA_DECIMALS,
    symbol: "SOL",
    status: hasFailed ? SOLANA_TX_STATUS.FAILED : SOLANA_TX_STATUS.SUCCESS,
  } as const;

  return instructions.flatMap((instruction, index): OtherAssetsHistoryRow[] => {
    const { program, parsed } = fieldsOf(instruction);
    const { type, info } = fieldsOf(parsed);
    const receiver = RECEIVERS[textOf(type)];
    if (program !== "system" || !receiver) return [];
    const { source, lamports, [receiver]: destination } = fieldsOf(info);
    const [from, to, value] = [textOf(source), textOf(destination), amountOf(lamports)];
    const isReceived = to === address && !hasFailed;
    if (value === undefined || (from !== address && !isReceived)) return [];
    const transferType = from === address ? "send" : "receive";
    const uniqueId = `${signature}:${index}:${transferType}`;
    return [{ ...common, uniqueId, from, to, value, transferType }];
  });
}

const parsedTransactions = createBoundedCache<unknown>({ size: 500 });
export const clearSolanaParsedTransactionCache = parsedTransactions.clear;

const readParsedTransaction = (networkMode: NetworkMode, signature: string) =>
  parsedTransactions.load(
    `${networkMode}:${signature}`,
    () => {
      const form = { encoding: "jsonParsed", maxSupportedTransactionVersion: 0, ...CONFIRMED };
      return solanaRpc(networkMode, "getTransaction", [signature, form], { endpoint: "history" });
    },
    (transaction) => transaction != null,
  );

/** Newest first. `before` is the `oldestSignature` of the page before. */
export async function getSolanaTransactions(
  networkMode: NetworkMode,
  address: string,
  { before, limit = SOLANA_TX_PAGE_LIMIT }: { before?: string; limit?: number } = {},
): Promise<SolanaHistoryPage> {
  const options = {
    limit: Math.min(Math.max(limit, 1), SOLANA_TX_PAGE_LIMIT),
    ...(before && { before }),
    ...CONFIRMED,
  };
  const answer = await solanaRpc(networkMode, "getSignaturesForAddress", [address, options], {
    endpoint: "history",
  });
  const signatures = listOf(answer).map((entry) => textOf(fieldsOf(entry).signature));

  const rows: OtherAssetsHistoryRow[][] = [];
  const waiting = signatures.entries();
  const readOn = async () => {
    for (const [place, signature] of waiting) {
      const transaction = await readParsedTransaction(networkMode, signature);
      rows[place] = parseSolanaTransfers(signature, transaction, address);
    }
  };
  await Promise.all(Array.from({ length: READS_AT_ONCE }, readOn));
  return { txs: rows.flat(), rawCount: signatures.length, oldestSignature: signatures.at(-1) };
}
