// What a transaction means for one address on Bitcoin or Zcash. Nothing in it says "A pays B": the owner of the inputs
// is the sender, and what went to other addresses is the amount sent.
import type { OtherAssetsHistoryRow } from "./historyRow";
import { sumOf } from "./unspentOutputs";

type Party = { address?: string; value: bigint };

type UtxoTransaction = {
  txid: string;
  inputs: (Party & { isCoinbase: boolean })[];
  outputs: Party[];
  /** What went into a shielded pool. Negative if it came out of one. */
  shielded?: bigint;
  /** Absent while it's pending. */
  block?: { height?: number; time?: number };
};

/** The row's constant fields, and what to show for a party without an address. */
export type HistoryCoin = Pick<
  OtherAssetsHistoryRow,
  "asset" | "network" | "decimal" | "symbol"
> & {
  unknownSender: string;
  unknownRecipient: string | null;
};

export const UTXO_TX_STATUS = { CONFIRMED: "SUCCESS", PENDING: "PENDING" } as const;
export const COINBASE_SENDER = "coinbase";

type Move = Pick<OtherAssetsHistoryRow, "transferType" | "from" | "to"> & { value: bigint };

function moveOf(
  { inputs, outputs, shielded = 0n }: UtxoTransaction,
  wallet: string,
  { unknownSender, unknownRecipient }: HistoryCoin,
): Move | undefined {
  const isMine = ({ address }: Party) => address === wallet;
  const isNamed = (party: Party) => party.address !== undefined && !isMine(party);
  const paidIn = sumOf(inputs.filter(isMine));
  const received = sumOf(outputs.filter(isMine));
  if (paidIn === 0n) {
    if (received === 0n) return undefined;
    const from = inputs.some(({ isCoinbase }) => isCoinbase)
      ? COINBASE_SENDER
      : (inputs.find(isNamed)?.address ?? unknownSender);
    return { transferType: "receive", from, to: wallet, value: received };
  }
  const others = outputs.filter((party) => !isMine(party));
  const sent = sumOf(others) + (shielded > 0n ? shielded : 0n);
  // A transfer to the wallet's own address costs only the fee.
  if (sent === 0n) {
    return { transferType: "send", from: wallet, to: wallet, value: paidIn - received };
  }
  const to = others.find(isNamed)?.address ?? unknownRecipient;
  return { transferType: "send", from: wallet, to, value: sent };
}

/** Undefined if the transaction doesn't involve the wallet. `seenAt` is in ms, and used if there's no block time. */
export function historyRowOf(
  transaction: UtxoTransaction,
  wallet: string,
  coin: HistoryCoin,
  seenAt: number,
): OtherAssetsHistoryRow | undefined {
  const move = moveOf(transaction, wallet, coin);
  if (!move) return undefined;
  const { txid, block } = transaction;
  const { asset, network, decimal, symbol } = coin;
  return {
    uniqueId: txid,
    txId: txid,
    blockNum: String(block?.height ?? ""),
    blockTimestamp: new Date(block?.time === undefined ? seenAt : block.time * 1000).toISOString(),
    ...move,
    value: String(move.value),
    asset,
    network,
    decimal,
    symbol,
    status: block ? UTXO_TX_STATUS.CONFIRMED : UTXO_TX_STATUS.PENDING,
  };
}

export function pendingRowRules(network: OtherAssetsHistoryRow["network"]) {
  const isPending = (row: OtherAssetsHistoryRow): boolean =>
    row.network === network && row.status === UTXO_TX_STATUS.PENDING;
  return {
    isPending,
    /** Pending rows keep the time when they were first seen, so that they don't move on every refresh. */
    keepFirstSeen(
      rows: readonly OtherAssetsHistoryRow[],
      cached: readonly OtherAssetsHistoryRow[],
    ): OtherAssetsHistoryRow[] {
      const seen = new Map(
        cached.filter(isPending).map(({ uniqueId, blockTimestamp }) => [uniqueId, blockTimestamp]),
      );
      return rows.map((row) => {
        const blockTimestamp = isPending(row) ? seen.get(row.uniqueId) : undefined;
        return blockTimestamp ? { ...row, blockTimestamp } : row;
      });
    },
  };
}

/**
 * False for a row from another network of the same chain, such as a test network, where the wallet had another address.
 */
export function isRowFor(
  network: OtherAssetsHistoryRow["network"],
  row: OtherAssetsHistoryRow,
  isOwnNet: (address: string) => boolean,
): boolean {
  if (row.network !== network) return true;
  const own = row.transferType === "receive" ? row.to : row.from;
  return !!own && isOwnNet(own);
}
