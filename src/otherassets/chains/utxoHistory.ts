// What a transaction means to one address on a chain of outputs. Nothing on such a chain says "A pays B": who
// put coins in has sent, and what went to others is what was sent.
import type { OtherAssetsHistoryRow } from "./historyRow";
import { sumOf } from "./unspentOutputs";

type Party = { address?: string; value: bigint };

type UtxoTransaction = {
  txid: string;
  inputs: (Party & { isCoinbase: boolean })[];
  outputs: Party[];
  /** What went into a shielded pool. */
  shielded?: bigint;
  /** Missing while it is pending. */
  block?: { height?: number; time?: number };
};

/** The row's constant members, and the words for a party without an address. */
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
  // Coins moved to oneself cost only the fee.
  if (sent === 0n) {
    return { transferType: "send", from: wallet, to: wallet, value: paidIn - received };
  }
  const to = others.find(isNamed)?.address ?? unknownRecipient;
  return { transferType: "send", from: wallet, to, value: sent };
}

/** Undefined when the transaction doesn't touch the wallet. A pending one counts from when it was seen. */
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

/** The rows of a chain that no block has taken yet. */
export function pendingRowRules(network: OtherAssetsHistoryRow["network"]) {
  const isPending = (row: OtherAssetsHistoryRow): boolean =>
    row.network === network && row.status === UTXO_TX_STATUS.PENDING;
  return {
    isPending,
    /** They keep the time when they were first seen, so that they don't move at each refresh. */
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

/** False for a row of another net of the same chain: the wallet had another address there. */
export function isRowFor(
  network: OtherAssetsHistoryRow["network"],
  row: OtherAssetsHistoryRow,
  isOwnNet: (address: string) => boolean,
): boolean {
  if (row.network !== network) return true;
  const own = row.transferType === "receive" ? row.to : row.from;
  return !!own && isOwnNet(own);
}
