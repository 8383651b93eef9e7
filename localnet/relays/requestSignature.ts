// The signatures that wallets send with requests about their orders. Each is made with a key of the user's own wallet
// and covers the relay's domain, the request, and the time.
import { createHash } from "node:crypto";
import { keccak_256 } from "@noble/hashes/sha3.js";
import { type Call, Reply } from "../service";
import { type Address, parseAddress, signerOf } from "../tron/transaction";

const HEADER =
  /^KelvSwap-Sig v1; addressType=(evm|tron); issuedAt=([^;\s]+); signature=([A-Za-z0-9+/]+=*)$/;
const PREFIXES = {
  evm: "\x19Ethereum Signed Message:\n",
  tron: "\x19TRON Signed Message:\n",
} as const;
const MAX_AGE_MS = 10 * 60_000;

function reject(message: string): never {
  throw new Reply(401, { code: "INVALID_SIGNATURE", message });
}

const parseWalletAddress = (text: string): Address | undefined =>
  /^0x[0-9a-fA-F]{40}$/.test(text) ? (text.toLowerCase() as Address) : parseAddress(text);

/** Who signed the call, and with which type of address. */
function signerIn(call: Call, linesFor: (issuedAt: string) => string[]) {
  const [, type, issuedAt = "", signature = ""] =
    HEADER.exec(call.headers.authorization ?? "") ?? [];
  if (!type) return reject("The request is not signed.");
  const age = Math.abs(Date.now() - Date.parse(issuedAt));
  if (!(age <= MAX_AGE_MS)) reject("The signature is too old.");
  const message = linesFor(issuedAt).join("\n");
  const prefix = PREFIXES[type as keyof typeof PREFIXES];
  const signed = `${prefix}${Buffer.byteLength(message)}${message}`;
  const digest = keccak_256(Uint8Array.from(Buffer.from(signed)));
  const signer = signerOf(
    Buffer.from(digest).toString("hex"),
    Buffer.from(signature, "base64").toString("hex"),
  );
  return { type, signer };
}

function checkSigner(call: Call, linesFor: (issuedAt: string) => string[], expected: string) {
  const { type, signer } = signerIn(call, linesFor);
  const isExpectedType = (type === "evm") === expected.startsWith("0x");
  if (!isExpectedType || !signer || signer !== parseWalletAddress(expected)) {
    reject("Another wallet has signed this.");
  }
}

const domainOf = ({ origin }: Call) => `domain=${new URL(origin).hostname}`;

/** The signature covers the path without its prefix `base`. */
function requestLines(call: Call, base: string) {
  const { raw, verb, path } = call;
  const hash = raw.length > 0 ? createHash("sha256").update(raw).digest("hex") : "";
  const lines = [
    "KelvSwap Request v1",
    domainOf(call),
    `method=${verb}`,
    `path=${path.slice(base.length)}`,
    `bodyHash=${hash}`,
  ];
  return (issuedAt: string) => [...lines, `issuedAt=${issuedAt}`];
}

/** Throws a 401 unless this wallet has signed the call. */
export const checkRequestSignature = (call: Call, base: string, wallet: string): void =>
  checkSigner(call, requestLines(call, base), wallet);

/** Throws a 401 unless this wallet has signed a request to read its history. One signature works for several reads. */
export function checkHistorySignature(call: Call, recipient: string) {
  const lines = ["KelvSwap History Request v1", domainOf(call), `recipient=${recipient}`];
  checkSigner(call, (issuedAt) => [...lines, `issuedAt=${issuedAt}`], recipient);
}

/** The Ethereum wallet that signed the call, in lowercase. Throws a 401 if there's none. */
export function signerOfRequest(call: Call, base: string): Address {
  const { type, signer } = signerIn(call, requestLines(call, base));
  return type === "evm" && signer ? signer : reject("No Ethereum wallet has signed this.");
}
