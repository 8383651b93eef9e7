// The approvals that wallets sign for a relay to broadcast, read from their bytes.
import { keccak_256 } from "@noble/hashes/sha3.js";
import type { EvmChain } from "../evm/chain";
import { word } from "../evm/genesis";
import { signerOf } from "../tron/transaction";

type Item = { isList: boolean; bytes: Buffer; end: number };

const numberOf = (bytes: Buffer): bigint => BigInt(`0x${bytes.toString("hex") || "0"}`);

/** The item that starts here, text or list (RLP). */
function itemAt(raw: Buffer, at: number): Item {
  const head = raw[at];
  if (head === undefined) throw new Error("No transaction");
  if (head < 0x80) return { isList: false, bytes: raw.subarray(at, at + 1), end: at + 1 };
  const isList = head >= 0xc0;
  const size = head - (isList ? 0xc0 : 0x80);
  const sizeBytes = Math.max(0, size - 55);
  const from = at + 1 + sizeBytes;
  const length = sizeBytes ? Number(numberOf(raw.subarray(at + 1, from))) : size;
  if (from + length > raw.length) throw new Error("No transaction");
  return { isList, bytes: raw.subarray(from, from + length), end: from + length };
}

/** Without zeros in front. */
const bytesOf = (value: number): Buffer => {
  const digits = value.toString(16);
  return Buffer.from(digits.padStart(digits.length + (digits.length % 2), "0"), "hex");
};

const textItem = (bytes: Buffer): Buffer =>
  bytes.length === 1 && bytes[0]! < 0x80
    ? bytes
    : Buffer.concat([Buffer.from([0x80 + bytes.length]), bytes]);

function listOf(payload: Buffer): Buffer {
  const size = payload.length < 56 ? Buffer.alloc(0) : bytesOf(payload.length);
  const head = 0xc0 + (size.length ? 55 + size.length : payload.length);
  return Buffer.concat([Buffer.from([head]), size, payload]);
}

/** A transaction of the old form, signed for one chain. Throws for anything else. */
function readTransaction(text: string) {
  const raw = Buffer.from(text.slice(2), "hex");
  const list = itemAt(raw, 0);
  if (!list.isList || list.end !== raw.length) throw new Error("No transaction");
  const items: Item[] = [];
  for (let at = 0; at < list.bytes.length; at = items.at(-1)!.end) {
    items.push(itemAt(list.bytes, at));
  }
  if (items.length !== 9) throw new Error("No transaction");
  const [nonce, gasPrice, gas, to, value, data, v, r, s] = items.map(({ bytes }) => bytes) as [
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
  ];
  const chainId = (numberOf(v) - 35n) / 2n;
  // What is signed has the chain's id in place of the signature.
  const chain = textItem(bytesOf(Number(chainId)));
  const fields = list.bytes.subarray(0, items[5]!.end);
  const signed = listOf(Buffer.concat([fields, chain, Buffer.from([0x80, 0x80])]));
  const recovery = `0${(numberOf(v) - 35n) % 2n}`;
  const signature = word(numberOf(r)) + word(numberOf(s)) + recovery;
  return {
    from: signerOf(Buffer.from(keccak_256(signed)).toString("hex"), signature),
    chainId: Number(chainId),
    nonce: Number(numberOf(nonce)),
    gasPrice: numberOf(gasPrice),
    gas: Number(numberOf(gas)),
    to: `0x${to.toString("hex")}`,
    value: numberOf(value),
    data: `0x${data.toString("hex")}`,
  };
}

const APPROVE = "0x095ea7b3";
const MAX = (1n << 256n) - 1n;

/** "approve" with this amount, as the data of a call. */
export const approvalData = (spender: string, amount = MAX) =>
  APPROVE + word(spender) + word(amount);

type Expected = {
  from: string;
  token: string;
  spender: string;
  amount?: bigint;
  gas: number;
  /** Approvals of one submission follow on each other. */
  place?: number;
};

/** What the approval costs its signer, in wei; undefined when it isn't the one that the relay asked for. */
export async function costOfApproval(
  chain: EvmChain,
  signed: string,
  { from, token, spender, amount, gas, place = 0 }: Expected,
): Promise<bigint | undefined> {
  const [count, gasPrice] = await Promise.all([
    chain.read("eth_getTransactionCount", [from, "pending"]),
    chain.read("eth_gasPrice", []),
  ]);
  let found: ReturnType<typeof readTransaction>;
  try {
    found = readTransaction(signed);
  } catch {
    return undefined;
  }
  const isRight =
    found.from === from.toLowerCase() &&
    found.chainId === chain.genesis.chainId &&
    found.nonce === Number(count) + place &&
    found.to === token &&
    found.data === approvalData(spender, amount) &&
    found.value === 0n &&
    found.gas === gas &&
    found.gasPrice >= BigInt(gasPrice as string);
  return isRight ? BigInt(gas) * found.gasPrice : undefined;
}
