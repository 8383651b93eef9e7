// The only kind of transaction that the wallet builds on Solana: a SOL transfer, with a memo if the recipient needs
// one. It's written byte by byte, in the legacy format that every signer and node supports.
import { concatBytes } from "@noble/hashes/utils.js";
import { base58 } from "@scure/base";
import {
  decodeSolanaAddress,
  encodeSolanaAddress,
  SOLANA_COMPUTE_UNIT_PRICE_MICRO_LAMPORTS,
  SOLANA_SYSTEM_PROGRAM_ADDRESS,
  solanaComputeUnitLimit,
} from "@/base/addresses/solanaAddress";
import { bytesToBase64 } from "@/base/encoding/base64";
import { ed25519 } from "../../keys/curves";
import { withKey } from "../signingChecks";

export type SolanaTransferParams = {
  from: string;
  to: string;
  lamports: bigint;
  recentBlockhash: string;
  memo?: Uint8Array;
};

type SignedSolanaTransfer = {
  /** Also the transaction's ID. */
  signature: string;
  /** The full transaction in base64. */
  serialized: string;
};

const COMPUTE_BUDGET_PROGRAM = "ComputeBudget111111111111111111111111111111";
const MEMO_PROGRAM = "MemoSq4gqABAXKb96qnH8TysNcWxMyWCqXgDLGmfcHr";
const MAX_MEMO_BYTES = 566;
const MAX_LAMPORTS = 2n ** 64n - 1n;

/** Seven bits per byte, lowest first. The high bit means that more bytes follow. */
export function encodeCompactU16(value: number): Uint8Array {
  if (!Number.isInteger(value) || value < 0 || value > 0xffff) {
    throw new Error("compact-u16 out of range");
  }
  const bytes: number[] = [];
  let rest = value;
  for (; rest > 0x7f; rest >>= 7) bytes.push((rest & 0x7f) | 0x80);
  return Uint8Array.of(...bytes, rest);
}

function littleEndian(value: bigint | number, length: 4 | 8): Uint8Array {
  const bytes = new Uint8Array(8);
  new DataView(bytes.buffer).setBigUint64(0, BigInt(value), true);
  return bytes.subarray(0, length);
}

const withLengthPrefix = (bytes: Uint8Array) => concatBytes(encodeCompactU16(bytes.length), bytes);

/**
 * Undefined for an invalid address, and for the system program: its key is all zeros, like an address that was never
 * filled in.
 */
const accountKeyOf = (address: string) =>
  address === SOLANA_SYSTEM_PROGRAM_ADDRESS ? undefined : decodeSolanaAddress(address);

export function buildSolanaTransferMessage({
  from,
  to,
  lamports,
  recentBlockhash,
  memo,
}: SolanaTransferParams): Uint8Array {
  if (typeof lamports !== "bigint" || lamports <= 0n || lamports > MAX_LAMPORTS) {
    throw new Error("Invalid lamports amount");
  }
  if (memo && (memo.length === 0 || memo.length > MAX_MEMO_BYTES)) {
    throw new Error("Invalid Solana memo");
  }
  const sender = accountKeyOf(from);
  if (!sender) throw new Error("Invalid Solana sender address");
  const recipient = accountKeyOf(to);
  if (!recipient) throw new Error("Invalid Solana recipient address");
  const blockhash = decodeSolanaAddress(recentBlockhash);
  if (!blockhash) throw new Error("Invalid Solana blockhash");

  // No account may be listed twice.
  const parties = from === to ? [sender] : [sender, recipient];
  const programs = [
    SOLANA_SYSTEM_PROGRAM_ADDRESS,
    COMPUTE_BUDGET_PROGRAM,
    ...(memo ? [MEMO_PROGRAM] : []),
  ];
  const accounts = [...parties, ...programs.map((program) => decodeSolanaAddress(program)!)];
  const instruction = (program: string, touched: number[], ...data: Uint8Array[]) =>
    concatBytes(
      Uint8Array.of(parties.length + programs.indexOf(program)),
      withLengthPrefix(Uint8Array.from(touched)),
      withLengthPrefix(concatBytes(...data)),
    );
  const unitLimit = littleEndian(solanaComputeUnitLimit(memo !== undefined), 4);
  const unitPrice = littleEndian(SOLANA_COMPUTE_UNIT_PRICE_MICRO_LAMPORTS, 8);
  const instructions = [
    instruction(COMPUTE_BUDGET_PROGRAM, [], Uint8Array.of(2), unitLimit),
    instruction(COMPUTE_BUDGET_PROGRAM, [], Uint8Array.of(3), unitPrice),
    instruction(
      SOLANA_SYSTEM_PROGRAM_ADDRESS,
      [0, parties.length - 1],
      littleEndian(2, 4),
      littleEndian(lamports, 8),
    ),
    ...(memo ? [instruction(MEMO_PROGRAM, [], memo)] : []),
  ];
  return concatBytes(
    // One account signs, and only the programs are read-only.
    Uint8Array.of(1, 0, programs.length),
    encodeCompactU16(accounts.length),
    ...accounts,
    blockhash,
    encodeCompactU16(instructions.length),
    ...instructions,
  );
}

/** The format in which a node expects a message when asked for its fee. */
export const serializeSolanaMessage = bytesToBase64;

/** `privateKey`: 64 hexadecimal digits, with or without "0x". */
export function signSolanaTransfer(
  params: SolanaTransferParams,
  privateKey: string,
): SignedSolanaTransfer {
  const message = buildSolanaTransferMessage(params);
  const makeError = () => new Error("Invalid Solana private key");
  const signature = withKey(privateKey, makeError, (key) => {
    if (encodeSolanaAddress(ed25519.getPublicKey(key)) !== params.from) {
      throw new Error("Solana private key does not match the sender address");
    }
    return ed25519.sign(message, key);
  });
  const transaction = concatBytes(encodeCompactU16(1), signature, message);
  return { signature: base58.encode(signature), serialized: bytesToBase64(transaction) };
}
