// Encodes and parses Tron's transactions. Addresses are the same 20 bytes as on Ethereum; Tron puts the byte 0x41 in
// front of them.
import { secp256k1 } from "@noble/curves/secp256k1.js";
import { keccak_256 } from "@noble/hashes/sha3.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { createBase58check } from "@scure/base";
import { decode, encode } from "./protobuf";

/** "0x" and 40 hex digits. */
export type Address = `0x${string}`;

const base58 = createBase58check(sha256);
/**
 * Takes hex with or without "0x". Buffer stops at the first invalid digit pair instead of
 * throwing, so malformed text comes out as fewer bytes.
 */
const bytesOf = (hex: string) => Uint8Array.from(Buffer.from(hex.replace(/^0x/, ""), "hex"));
const hexOf = (bytes: Uint8Array) => Buffer.from(bytes).toString("hex");

/** The hexadecimal form: "41" followed by 40 hex digits. */
export const tronHex = (address: string) => `41${address.slice(2)}`;
export const tronText = (address: string) => base58.encode(bytesOf(tronHex(address)));

/** Accepts the hexadecimal and the base58 form. Returns undefined for anything else. */
export function parseAddress(text: unknown): Address | undefined {
  // Both accepted forms end up as "0x" and 40 lowercase digits, so equal addresses are equal
  // strings and can serve as object keys, as in the networks' `others`.
  if (typeof text !== "string") return undefined;
  if (/^41[0-9a-f]{40}$/i.test(text)) return `0x${text.slice(2).toLowerCase()}`;
  try {
    const hex = hexOf(base58.decode(text));
    // Base58check decoding throws on a wrong checksum or a foreign character. Text with a valid
    // checksum still has to hold 21 bytes that start with 0x41, or it's no Tron address.
    return /^41.{40}$/.test(hex) ? `0x${hex.slice(2)}` : undefined;
  } catch {
    return undefined;
  }
}

/**
 * For `TriggerSmartContract`, `to` is the contract being called, and `amount` is the native value
 * sent along with the call, often zero.
 */
export type Contract =
  | { type: "TransferContract"; owner: Address; to: Address; amount: bigint }
  | { type: "TriggerSmartContract"; owner: Address; to: Address; amount: bigint; data: string };

/** Everything in a transaction except its contract call. */
export type Frame = {
  /**
   * Both block references are hexadecimal and are written to the transaction as bytes.
   */
  refBlockBytes: string;
  refBlockHash: string;
  /** In ms, like the timestamp. */
  expiration: number;
  timestamp: number;
  feeLimit?: number;
  /** In hexadecimal. */
  memo?: string;
};

export type Transaction = Frame & { txID: string; raw: string; contract: Contract };

/**
 * The numbers that identify the types in the encoded transaction. They are bigints because
 * `encode` writes only bigints as varints, and because `parseTransaction` compares them with
 * decoded ones by `===`.
 */
const TYPES = { TransferContract: 1n, TriggerSmartContract: 31n } as const;
const typeUrl = (type: Contract["type"]) => `type.googleapis.com/protocol.${type}`;

export function makeTransaction(contract: Contract, frame: Frame): Transaction {
  const [owner, to] = [contract.owner, contract.to].map((address) => bytesOf(tronHex(address)));
  // `encode` leaves out a zero amount or empty call data, and `parseTransaction` reads the missing
  // field back as zero or empty.
  const value =
    contract.type === "TransferContract"
      ? encode([
          [1, owner!],
          [2, to!],
          [3, contract.amount],
        ])
      : encode([
          [1, owner!],
          [2, to!],
          [3, contract.amount],
          [4, bytesOf(contract.data)],
        ]);
  const parameter = encode([
    [1, Buffer.from(typeUrl(contract.type))],
    [2, value],
  ]);
  // `encode` keeps the order given here, and the txID is a hash of the result, so reordering these
  // fields would change every txID. A missing memo or fee limit becomes an empty or zero value,
  // which adds no bytes.
  const raw = encode([
    [1, bytesOf(frame.refBlockBytes)],
    [4, bytesOf(frame.refBlockHash)],
    [8, BigInt(frame.expiration)],
    [10, bytesOf(frame.memo ?? "")],
    [
      11,
      encode([
        [1, TYPES[contract.type]],
        [2, parameter],
      ]),
    ],
    [14, BigInt(frame.timestamp)],
    [18, BigInt(frame.feeLimit ?? 0)],
  ]);
  return { ...frame, contract, raw: hexOf(raw), txID: hexOf(sha256(raw)) };
}

/** Throws if the bytes aren't a transaction of one of the supported types. */
export function parseTransaction(raw: string): Transaction {
  // Gives access to a message's fields by number. A missing field reads as empty bytes or zero,
  // which mirrors what `encode` omits. If a field is repeated, the Map keeps the last one.
  const reader = (bytes: Uint8Array) => {
    const fields = new Map(decode(bytes));
    return {
      bytes: (field: number) => (fields.get(field) as Uint8Array | undefined) ?? new Uint8Array(),
      number: (field: number) => (fields.get(field) as bigint | undefined) ?? 0n,
    };
  };
  const frame = reader(bytesOf(raw));
  // Field 11 holds the contract entry: its field 1 is the type's number, and its field 2 wraps the
  // type URL and, in field 2 again, the call itself. The URL isn't read; the number alone decides
  // the type.
  const entry = reader(frame.bytes(11));
  const type = (Object.keys(TYPES) as Contract["type"][]).find(
    (name) => TYPES[name] === entry.number(1),
  );
  if (!type) throw new Error("Unknown contract type");
  const value = reader(reader(entry.bytes(2)).bytes(2));
  // A missing field gives an empty string, which `parseAddress` turns into undefined like any
  // other malformed address.
  const [owner, to] = [1, 2].map((field) => parseAddress(hexOf(value.bytes(field))));
  if (!owner || !to) throw new Error("Invalid address");
  const common = { owner, to, amount: value.number(3) };
  // `raw` is kept as received and hashed directly, not encoded again, so fields that aren't read
  // here still count towards the txID. An absent fee limit becomes 0 and an absent memo "", both
  // of which `jsonOf` leaves out.
  return {
    refBlockBytes: hexOf(frame.bytes(1)),
    refBlockHash: hexOf(frame.bytes(4)),
    expiration: Number(frame.number(8)),
    timestamp: Number(frame.number(14)),
    feeLimit: Number(frame.number(18)),
    memo: hexOf(frame.bytes(10)),
    contract:
      type === "TransferContract"
        ? { type, ...common }
        : { type, ...common, data: `0x${hexOf(value.bytes(4))}` },
    raw,
    txID: hexOf(sha256(bytesOf(raw))),
  };
}

/** The address whose key made the signature, or undefined if the signature is malformed. */
export function signerOf(txID: string, signature: string): Address | undefined {
  // The signature is hexadecimal without "0x": 128 digits for r and s, then the recovery byte. A
  // well-formed signature of something else still yields an address, just a different one, so the
  // caller must compare the result with the expected owner.
  try {
    const [compact, recovery] = [
      signature.slice(0, 128),
      Number.parseInt(signature.slice(128), 16),
    ];
    // The recovery byte comes in two conventions, 0 or 1 and 27 or 28. For example, "1c" is 28 and
    // becomes 1, while "01" stays 1.
    const bit = recovery >= 27 ? recovery - 27 : recovery;
    const point = secp256k1.Signature.fromHex(compact, "compact")
      .addRecoveryBit(bit)
      .recoverPublicKey(bytesOf(txID));
    // The uncompressed key is 65 bytes. Its leading 0x04 isn't part of the hash, and the last 20
    // bytes of the hash are the address.
    return `0x${hexOf(keccak_256(point.toBytes(false).slice(1))).slice(-40)}`;
  } catch {
    return undefined;
  }
}

/** The transaction in the JSON format of Tron's APIs. */
export const jsonOf = ({ contract, ...transaction }: Transaction) => ({
  visible: false,
  txID: transaction.txID,
  raw_data: {
    contract: [
      {
        parameter: {
          value: {
            owner_address: tronHex(contract.owner),
            ...(contract.type === "TransferContract"
              ? { to_address: tronHex(contract.to), amount: Number(contract.amount) }
              : {
                  contract_address: tronHex(contract.to),
                  data: contract.data.slice(2),
                  ...(contract.amount > 0n && { call_value: Number(contract.amount) }),
                }),
          },
          type_url: typeUrl(contract.type),
        },
        type: contract.type,
      },
    ],
    ref_block_bytes: transaction.refBlockBytes,
    ref_block_hash: transaction.refBlockHash,
    expiration: transaction.expiration,
    timestamp: transaction.timestamp,
    ...(transaction.feeLimit && { fee_limit: transaction.feeLimit }),
    ...(transaction.memo && { data: transaction.memo }),
  },
  raw_data_hex: transaction.raw,
});
