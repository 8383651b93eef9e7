// Parses transactions in the legacy format, which wallets use for plain transfers.
import { ed25519 } from "@noble/curves/ed25519.js";
import { base58 } from "@scure/base";
import { RpcError } from "../jsonRpc";

/**
 * Turns base64 text into a transaction with base58 addresses and checks its signatures. A byte
 * reader moves one shared offset forward, so fields must be read in the order in which they're
 * stored. `parseSolanaTransaction` reads the signatures, then passes the remaining bytes to
 * `parseMessage` and verifies the signatures against those same bytes. `parseSolanaMessage` skips
 * that part, for a message that has no signatures in front.
 */
export type Instruction = { program: string; accounts: string[]; data: Uint8Array };

export type SolanaTransaction = {
  signatures: string[];
  /**
   * Signers come first, and the first of them pays the fee.
   */
  accounts: string[];
  blockhash: string;
  instructions: Instruction[];
};

const malformedError = () =>
  new RpcError(-32602, "failed to deserialize solana_transaction::versioned::VersionedTransaction");

function createByteReader(bytes: Uint8Array) {
  let offset = 0;
  const take = (length: number): Uint8Array => {
    if (offset + length > bytes.length) throw malformedError();
    offset += length;
    return bytes.slice(offset - length, offset);
  };
  const byte = () => take(1)[0]!;
  // Each byte holds 7 bits, lowest first, and its high bit says that another follows: 0x85 0x01 is
  // 5 + 128 * 1 = 133.
  const count = (): number => {
    const low = byte();
    return low < 0x80 ? low : (low & 0x7f) + 0x80 * count();
  };
  const list = <T>(read: () => T): T[] => Array.from({ length: count() }, read);
  return { take, byte, count, list, rest: () => bytes.slice(offset) };
}

function parseMessage(message: Uint8Array) {
  const { take, byte, count, list, rest } = createByteReader(message);
  const signers = byte();
  // Versioned messages have the highest bit set.
  if (signers === 0 || signers > 0x7f) throw malformedError();
  // Skips the two counts of read-only accounts, which aren't part of the result.
  take(2);
  const accounts = list(() => base58.encode(take(32)));
  const accountAt = (index: number): string => {
    const account = accounts[index];
    // Instructions refer to accounts by index, and an index past the list makes the message
    // malformed.
    if (account === undefined) throw malformedError();
    return account;
  };
  const blockhash = base58.encode(take(32));
  // The properties are evaluated in this order, which is the order of the bytes. Rearranging them
  // would misread the message.
  const instructions = list(() => ({
    program: accountAt(byte()),
    accounts: list(byte).map(accountAt),
    data: take(count()),
  }));
  if (rest().length > 0) throw malformedError();
  return { signers, accounts, blockhash, instructions };
}

export const parseSolanaMessage = (text: string) => parseMessage(Buffer.from(text, "base64"));

/** Throws an `RpcError` if the bytes aren't a transaction, or if a signature is missing or invalid. */
export function parseSolanaTransaction(text: string): SolanaTransaction {
  const { take, list, rest } = createByteReader(Buffer.from(text, "base64"));
  const signatures = list(() => take(64));
  const message = rest();
  const { signers, ...content } = parseMessage(message);
  // The counts are compared first, since `every` alone would accept an empty list. Signature 0
  // belongs to account 0, and so on.
  const isSigned =
    signatures.length === signers &&
    signatures.every((signature, index) =>
      ed25519.verify(signature, message, base58.decode(content.accounts[index]!)),
    );
  if (!isSigned) throw new RpcError(-32003, "Transaction signature verification failure");
  return { ...content, signatures: signatures.map((signature) => base58.encode(signature)) };
}
