// The parts of Solana's programs that the wallet uses: transfers, priority fees, and memos.
import { base58 } from "@scure/base";
import type { Instruction } from "./transaction";

/**
 * Reads and writes the binary data of a few instruction kinds. `transferOf` is the central test:
 * `isSupported` and `parsedInstructionJson` rely on it, and `payment` builds data that it can read
 * back. `feeOf` looks at the whole instruction list, since the price and the limit are separate
 * instructions. Integers are little-endian throughout.
 */
const SYSTEM = "11111111111111111111111111111111";
const COMPUTE_BUDGET = "ComputeBudget111111111111111111111111111111";
const MEMO = "MemoSq4gqABAXKb96qnH8TysNcWxMyWCqXgDLGmfcHr";
const TRANSFER = 2;

const SIGNATURE_FEE = 5000n;
const MICRO = 1_000_000n;

export type Transfer = { source: string; destination: string; lamports: bigint };

/**
 * The data may be a slice of a larger buffer, so the view needs its offset. Without it, reads
 * would start at the beginning of that buffer.
 */
const viewOf = ({ data }: Instruction) =>
  new DataView(data.buffer, data.byteOffset, data.byteLength);

export function transferOf(instruction: Instruction): Transfer | undefined {
  const { program, accounts, data } = instruction;
  const [source, destination] = accounts;
  // The 12 bytes are a 4-byte instruction number and an 8-byte amount. Checking the length first
  // keeps the reads below within bounds.
  if (program !== SYSTEM || data.length !== 12 || !source || !destination) return undefined;
  if (viewOf(instruction).getUint32(0, true) !== TRANSFER) return undefined;
  return { source, destination, lamports: viewOf(instruction).getBigUint64(4, true) };
}

export const isSupported = (instruction: Instruction): boolean =>
  transferOf(instruction) !== undefined || [COMPUTE_BUDGET, MEMO].includes(instruction.program);

/**
 * An empty memo gives an empty string, so callers must compare with undefined.
 */
export const memoOf = ({ program, data }: Instruction): string | undefined =>
  program === MEMO ? Buffer.from(data).toString("utf8") : undefined;

/** For one signature, plus the priority fee for the compute units that the transaction reserves. */
export function feeOf(instructions: readonly Instruction[]): bigint {
  const settings = instructions.filter(({ program }) => program === COMPUTE_BUDGET);
  // The first byte tells the settings apart: 2 is the unit limit, 3 the price per unit.
  const limit = settings.find(({ data }) => data[0] === 2);
  const price = settings.find(({ data }) => data[0] === 3);
  if (!price) return SIGNATURE_FEE;
  // Without a limit, each instruction that isn't a setting reserves 200,000 units.
  const units = limit
    ? BigInt(viewOf(limit).getUint32(1, true))
    : 200_000n * BigInt(instructions.length - settings.length);
  const microLamports = units * viewOf(price).getBigUint64(1, true);
  // Rounds up to whole lamports. With 200,000 units at a price of 1, 200,000 micro-lamports become
  // 1 lamport, so the fee is 5001.
  return SIGNATURE_FEE + (microLamports + MICRO - 1n) / MICRO;
}

/** An instruction as a node's JSON shows it: parsed if the node knows the program. */
export function parsedInstructionJson(instruction: Instruction) {
  const { program, accounts, data } = instruction;
  const transfer = transferOf(instruction);
  if (transfer) {
    // JSON can't hold a bigint. Amounts above 2^53 - 1 lose precision here.
    const info = { ...transfer, lamports: Number(transfer.lamports) };
    return { program: "system", programId: program, parsed: { type: "transfer", info } };
  }
  const memo = memoOf(instruction);
  if (memo !== undefined) return { program: "spl-memo", programId: program, parsed: memo };
  return { programId: program, accounts, data: base58.encode(data) };
}

/** A transfer made by the ledger itself, without a signature. */
export function payment({ source, destination, lamports }: Transfer): Instruction {
  const data = new Uint8Array(12);
  const view = new DataView(data.buffer);
  view.setUint32(0, TRANSFER, true);
  view.setBigUint64(4, lamports, true);
  return { program: SYSTEM, accounts: [source, destination], data };
}
