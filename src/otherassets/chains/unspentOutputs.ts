// What Bitcoin and Zcash share: a balance consists of transaction outputs, and each one can only be spent in full.
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { IndexerChain } from "./indexerApi";

export type OtherAssetsUtxo = {
  txid: string;
  /** The output's index in its transaction. */
  vout: number;
  /** In the chain's smallest unit. */
  value: bigint;
  confirmed: boolean;
};

export const isTxid = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f]{64}$/.test(value);

export const isCount = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0;

export const outpointOf = ({ txid, vout }: Pick<OtherAssetsUtxo, "txid" | "vout">) =>
  `${txid}:${vout}`;

export const sumOf = (outputs: readonly { value: bigint }[]): bigint =>
  outputs.reduce((sum, { value }) => sum + value, 0n);

export function parseOutpoint(chain: IndexerChain, outpoint: string) {
  const [txid, index = "", ...rest] = outpoint.split(":");
  if (!isTxid(txid) || !/^\d{1,9}$/.test(index) || rest.length > 0) {
    throw new Error(`Invalid ${chain} outpoint`);
  }
  return { txid, vout: Number(index) };
}

/**
 * One invalid entry invalidates the whole list, since a wallet that misreads an output could sign the wrong
 * transaction.
 */
export function parseUtxos(
  chain: IndexerChain,
  answer: unknown,
  parseEntry: (entry: Record<string, unknown>) => Pick<OtherAssetsUtxo, "value" | "confirmed">,
): OtherAssetsUtxo[] {
  if (!Array.isArray(answer)) throw new Error(`Invalid ${chain} UTXO list`);
  const seen = new Set<string>();
  return answer.map((item: unknown) => {
    const entry = fieldsOf(item);
    const { txid, vout } = entry;
    if (!isTxid(txid) || !isCount(vout)) throw new Error(`Invalid ${chain} UTXO outpoint`);
    const utxo = { txid, vout, ...parseEntry(entry) };
    if (utxo.value === 0n) throw new Error(`Invalid ${chain} amount in utxo.value`);
    const outpoint = outpointOf(utxo);
    if (seen.has(outpoint)) throw new Error(`Duplicate ${chain} UTXO`);
    seen.add(outpoint);
    return utxo;
  });
}
