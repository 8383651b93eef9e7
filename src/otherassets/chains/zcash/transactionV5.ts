// Version 5 Zcash transactions with transparent parts only: their bytes (ZIP-225), their ID, and what a signature
// covers (ZIP-244). The ID doesn't depend on the signatures.
import { blake2b } from "@noble/hashes/blake2.js";
import { bytesToHex, concatBytes, hexToBytes, utf8ToBytes } from "@noble/hashes/utils.js";

export type ZcashInput = {
  txid: string;
  vout: number;
  sequence: number;
  /** Empty until it's signed. */
  scriptSig: Uint8Array;
};

export type ZcashOutput = { value: bigint; script: Uint8Array };

export type ZcashTransaction = {
  /** Identifies the consensus rules that the transaction is made for. */
  branchId: number;
  lockTime: number;
  expiryHeight: number;
  inputs: ZcashInput[];
  outputs: ZcashOutput[];
};

export const SIGHASH_ALL = 1;
/** Version 5, plus the flag that all versions since the first network upgrade have. */
const HEADER = 0x80000005;
const VERSION_GROUP_ID = 0x26a7270a;
/** The counts of Sapling spends, Sapling outputs, and Orchard actions, all 0. */
const NO_SHIELDED_PARTS = new Uint8Array(3);

const uint = (bytes: 1 | 2 | 4 | 8, value: number | bigint) => {
  const field = new DataView(new ArrayBuffer(8));
  field.setBigUint64(0, BigInt(value), true);
  return new Uint8Array(field.buffer, 0, bytes);
};

function compactSize(value: number): Uint8Array {
  if (value < 0xfd) return uint(1, value);
  return value <= 0xffff
    ? concatBytes(Uint8Array.of(0xfd), uint(2, value))
    : concatBytes(Uint8Array.of(0xfe), uint(4, value));
}

/** IDs are displayed in reverse byte order. */
const idBytes = (txid: string) => hexToBytes(txid).reverse();
const withLengthPrefix = (script: Uint8Array) => concatBytes(compactSize(script.length), script);
const outpointBytes = ({ txid, vout }: ZcashInput) => concatBytes(idBytes(txid), uint(4, vout));
const outputBytes = ({ value, script }: ZcashOutput) =>
  concatBytes(uint(8, value), withLengthPrefix(script));

const headerBytes = ({ branchId, lockTime, expiryHeight }: ZcashTransaction) =>
  concatBytes(
    ...[HEADER, VERSION_GROUP_ID, branchId, lockTime, expiryHeight].map((value) => uint(4, value)),
  );

export const serializeZcashTransaction = (transaction: ZcashTransaction): Uint8Array =>
  concatBytes(
    headerBytes(transaction),
    compactSize(transaction.inputs.length),
    ...transaction.inputs.map((input) =>
      concatBytes(outpointBytes(input), withLengthPrefix(input.scriptSig), uint(4, input.sequence)),
    ),
    compactSize(transaction.outputs.length),
    ...transaction.outputs.map(outputBytes),
    NO_SHIELDED_PARTS,
  );

/** Throws unless the bytes are exactly one complete transaction of this kind. */
export function parseZcashTransaction(bytes: Uint8Array): ZcashTransaction {
  let offset = 0;
  const take = (length: number) => {
    if (offset + length > bytes.length) throw new Error("Invalid Zcash transaction bytes");
    offset += length;
    return bytes.slice(offset - length, offset);
  };
  const read = (length: 1 | 2 | 4 | 8) =>
    take(length).reduceRight((value, byte) => (value << 8n) | BigInt(byte), 0n);
  const number = (length: 1 | 2 | 4) => Number(read(length));
  const size = () => {
    const first = number(1);
    return first < 0xfd ? first : number(first === 0xfd ? 2 : 4);
  };
  const list = <T>(item: () => T): T[] => {
    const items: T[] = [];
    for (let left = size(); left > 0; left -= 1) items.push(item());
    return items;
  };

  const isVersion5 = number(4) === HEADER && number(4) === VERSION_GROUP_ID;
  const [branchId, lockTime, expiryHeight] = [number(4), number(4), number(4)];
  const inputs = list(() => ({
    txid: bytesToHex(take(32).reverse()),
    vout: number(4),
    scriptSig: take(size()),
    sequence: number(4),
  }));
  const outputs = list(() => ({ value: read(8), script: take(size()) }));
  const isTransparent = take(3).every((count) => count === 0);
  if (!isVersion5 || !isTransparent || offset !== bytes.length) {
    throw new Error("Invalid Zcash transaction bytes");
  }
  return { branchId, lockTime, expiryHeight, inputs, outputs };
}

const hash = (purpose: string | Uint8Array, ...parts: Uint8Array[]) =>
  blake2b(concatBytes(...parts), {
    dkLen: 32,
    personalization: typeof purpose === "string" ? utf8ToBytes(purpose) : purpose,
  });

const prevoutsHash = ({ inputs }: ZcashTransaction) =>
  hash("ZTxIdPrevoutHash", ...inputs.map(outpointBytes));
const sequencesHash = ({ inputs }: ZcashTransaction) =>
  hash("ZTxIdSequencHash", ...inputs.map(({ sequence }) => uint(4, sequence)));
const outputsHash = ({ outputs }: ZcashTransaction) =>
  hash("ZTxIdOutputsHash", ...outputs.map(outputBytes));

const wholeHash = (transaction: ZcashTransaction, transparentHash: Uint8Array) =>
  hash(
    concatBytes(utf8ToBytes("ZcashTxHash_"), uint(4, transaction.branchId)),
    hash("ZTxIdHeadersHash", headerBytes(transaction)),
    transparentHash,
    hash("ZTxIdSaplingHash"),
    hash("ZTxIdOrchardHash"),
  );

export function zcashTxid(transaction: ZcashTransaction): string {
  const transparentHash = hash(
    "ZTxIdTranspaHash",
    prevoutsHash(transaction),
    sequencesHash(transaction),
    outputsHash(transaction),
  );
  return bytesToHex(wholeHash(transaction, transparentHash).reverse());
}

/**
 * The digest that the signature of each input covers with `SIGHASH_ALL`. `spent` lists the outputs that the inputs
 * spend, in the same order.
 */
export function zcashSignatureDigests(
  transaction: ZcashTransaction,
  spent: readonly ZcashOutput[],
): Uint8Array[] {
  const common = [
    uint(1, SIGHASH_ALL),
    prevoutsHash(transaction),
    hash("ZTxTrAmountsHash", ...spent.map(({ value }) => uint(8, value))),
    hash("ZTxTrScriptsHash", ...spent.map(({ script }) => withLengthPrefix(script))),
    sequencesHash(transaction),
    outputsHash(transaction),
  ];
  return transaction.inputs.map((input, index) => {
    const inputHash = hash(
      "Zcash___TxInHash",
      outpointBytes(input),
      outputBytes(spent[index]!),
      uint(4, input.sequence),
    );
    return wholeHash(transaction, hash("ZTxIdTranspaHash", ...common, inputHash));
  });
}
