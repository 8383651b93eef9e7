// The approvals that wallets sign for a relay to broadcast, read from their bytes.
import { keccak_256 } from "@noble/hashes/sha3.js";
import type { EvmChain } from "../evm/chain";
import { word } from "../evm/genesis";
import { RpcError } from "../jsonRpc";
import { signerOf } from "../tron/transaction";

type Item = { isList: boolean; bytes: Buffer; end: number };

const numberOf = (bytes: Buffer): bigint => BigInt(`0x${bytes.toString("hex") || "0"}`);

/** The RLP item, string or list, that starts at this offset. */
function itemAt(raw: Buffer, offset: number): Item {
  const prefix = raw[offset];
  if (prefix === undefined) throw new Error("No transaction");
  if (prefix < 0x80)
    return { isList: false, bytes: raw.subarray(offset, offset + 1), end: offset + 1 };
  const isList = prefix >= 0xc0;
  const size = prefix - (isList ? 0xc0 : 0x80);
  const sizeBytes = Math.max(0, size - 55);
  const from = offset + 1 + sizeBytes;
  const length = sizeBytes ? Number(numberOf(raw.subarray(offset + 1, from))) : size;
  if (from + length > raw.length) throw new Error("No transaction");
  return { isList, bytes: raw.subarray(from, from + length), end: from + length };
}

/** Without leading zeros. */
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
  const prefix = 0xc0 + (size.length ? 55 + size.length : payload.length);
  return Buffer.concat([Buffer.from([prefix]), size, payload]);
}

/** Decodes a legacy transaction signed for one chain. Throws for anything else. */
function decode(text: string) {
  const raw = Buffer.from(text.slice(2), "hex");
  const list = itemAt(raw, 0);
  if (!list.isList || list.end !== raw.length) throw new Error("No transaction");
  const items: Item[] = [];
  for (let offset = 0; offset < list.bytes.length; offset = items.at(-1)!.end) {
    items.push(itemAt(list.bytes, offset));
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
  // The signed data has the chain ID in place of the signature.
  const chain = textItem(bytesOf(Number(chainId)));
  const fields = list.bytes.subarray(0, items[5]!.end);
  const signed = listOf(Buffer.concat([fields, chain, Buffer.from([0x80, 0x80])]));
  const recovery = `0${(numberOf(v) - 35n) % 2n}`;
  const signature = word(numberOf(r)) + word(numberOf(s)) + recovery;
  return {
    from: signerOf(Buffer.from(keccak_256(new Uint8Array(signed))).toString("hex"), signature),
    chainId: Number(chainId),
    nonce: Number(numberOf(nonce)),
    gasPrice: numberOf(gasPrice),
    gas: Number(numberOf(gas)),
    to: `0x${to.toString("hex")}`,
    value: numberOf(value),
    data: `0x${data.toString("hex")}`,
  };
}

function parseTransaction(text: string): ReturnType<typeof decode> | undefined {
  try {
    return decode(text);
  } catch {
    return undefined;
  }
}

const APPROVE = "0x095ea7b3";
const MAX = (1n << 256n) - 1n;

/** The call data of "approve" with this amount. */
export const approvalData = (spender: string, amount = MAX) =>
  APPROVE + word(spender) + word(amount);

type Expected = {
  from: string;
  token: string;
  spender: string;
  gas: number;
};

/**
 * What the approvals cost their signer, in wei. Undefined if they aren't the ones the relay asked for. If there are
 * two, the first resets an earlier allowance to zero.
 */
export async function costOfApprovals(
  chain: EvmChain,
  signed: readonly string[],
  { from, token, spender, gas }: Expected,
): Promise<bigint | undefined> {
  const [count, gasPrice] = await Promise.all([
    chain.read("eth_getTransactionCount", [from, "pending"]),
    chain.minGasPrice(),
  ]);
  const costOf = (text: string, index: number): bigint | undefined => {
    const found = parseTransaction(text);
    const amount = index < signed.length - 1 ? 0n : MAX;
    const isRight =
      found?.from === from.toLowerCase() &&
      found.chainId === chain.genesis.chainId &&
      found.nonce === Number(count) + index &&
      found.to === token &&
      found.data === approvalData(spender, amount) &&
      found.value === 0n &&
      found.gas === gas &&
      found.gasPrice >= gasPrice;
    return isRight ? BigInt(gas) * found.gasPrice : undefined;
  };
  return signed
    .map(costOf)
    .reduce(
      (sum, cost) => (sum === undefined || cost === undefined ? undefined : sum + cost),
      0n as bigint | undefined,
    );
}

/**
 * Takes the next step toward an allowance: sends the signer exactly what the gas costs, or once that money has arrived,
 * broadcasts the signed approvals. Resolves to undefined if the money hasn't arrived yet, and to "rejected" if the
 * approvals aren't valid, for example because their nonces were used.
 */
export async function advanceApprovals(
  chain: EvmChain,
  signed: readonly string[],
  expected: Expected,
  isFunded = false,
): Promise<{ isFunded: true } | { approvalHash: string } | "rejected" | undefined> {
  const cost = await costOfApprovals(chain, signed, expected);
  if (cost === undefined) return "rejected";
  if (!isFunded) {
    await chain.give(expected.from, cost);
    return { isFunded: true };
  }
  const balance = await chain.read("eth_getBalance", [expected.from, "latest"]);
  if (BigInt(balance as string) < cost) return undefined;
  let approvalHash = "";
  try {
    for (const text of signed) approvalHash = (await chain.send(text)) as string;
  } catch (error) {
    if (!(error instanceof RpcError)) throw error;
    return "rejected";
  }
  return { approvalHash };
}
