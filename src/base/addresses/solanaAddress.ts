// Solana's address format and limits. Amounts are in lamports. An address is a public key in base58, the same on every
// network.
import { base58 } from "@scure/base";

export const SOLANA_DERIVATION_PATH = "m/44'/501'/0'/0'";
export const SOLANA_DECIMALS = 9;
export const SOLANA_PUBLIC_KEY_LENGTH = 32;
/** The compute limit of a transfer. The fee covers the full limit, even if the transfer uses less. */
export const SOLANA_COMPUTE_UNIT_LIMIT = 1000;
export const SOLANA_MEMO_COMPUTE_UNIT_LIMIT = 200_000;
export const SOLANA_COMPUTE_UNIT_PRICE_MICRO_LAMPORTS = 1_000_000;
export const SOLANA_PRIORITY_FEE_LAMPORTS = 1000n;
export const SOLANA_DEFAULT_FEE_LAMPORTS = 6000n;
/** The minimum balance of an account that isn't empty. Used if the node doesn't report the current minimum. */
export const SOLANA_RENT_EXEMPT_FALLBACK_LAMPORTS = 890_880n;
export const SOLANA_SYSTEM_PROGRAM_ADDRESS = "11111111111111111111111111111111";

const SIGNATURE_FEE_LAMPORTS = 5000n;
const MICRO = 1_000_000n;

export const solanaComputeUnitLimit = (withMemo: boolean): number =>
  withMemo ? SOLANA_MEMO_COMPUTE_UNIT_LIMIT : SOLANA_COMPUTE_UNIT_LIMIT;

/** The transfer fee to assume if the node doesn't report one. */
export function solanaDefaultFeeLamports(withMemo: boolean): bigint {
  const price = BigInt(SOLANA_COMPUTE_UNIT_PRICE_MICRO_LAMPORTS);
  const microLamports = BigInt(solanaComputeUnitLimit(withMemo)) * price;
  return SIGNATURE_FEE_LAMPORTS + (microLamports + MICRO - 1n) / MICRO;
}

/** The chain's own programs and system accounts. Coins sent there are lost. */
const SYSTEM_ADDRESSES: ReadonlySet<string> = new Set([
  SOLANA_SYSTEM_PROGRAM_ADDRESS,
  "SysvarC1ock11111111111111111111111111111111",
  "SysvarRent111111111111111111111111111111111",
  "SysvarEpochSchedu1e111111111111111111111111",
  "SysvarFees111111111111111111111111111111111",
  "SysvarRecentB1ockHashes11111111111111111111",
  "SysvarS1otHashes111111111111111111111111111",
  "SysvarS1otHistory11111111111111111111111111",
  "SysvarStakeHistory1111111111111111111111111",
  "Sysvar1nstructions1111111111111111111111111",
  "SysvarRewards111111111111111111111111111111",
  "SysvarLastRestartS1ot1111111111111111111111",
  "SysvarEpochRewards1111111111111111111111111",
  "Vote111111111111111111111111111111111111111",
  "Stake11111111111111111111111111111111111111",
  "Config1111111111111111111111111111111111111",
  "NativeLoader1111111111111111111111111111111",
  "BPFLoader1111111111111111111111111111111111",
  "BPFLoader2111111111111111111111111111111111",
  "BPFLoaderUpgradeab1e11111111111111111111111",
  "ComputeBudget111111111111111111111111111111",
  "AddressLookupTab1e1111111111111111111111111",
  "Ed25519SigVerify111111111111111111111111111",
  "KeccakSecp256k11111111111111111111111111111",
  "TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA",
  "TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb",
  "ATokenGPvbdGVxr1b2hvZbsiqW5xWH25efTNsLJA8knL",
  "MemoSq4gqABAXKb96qnH8TysNcWxMyWCqXgDLGmfcHr",
  "1nc1nerator11111111111111111111111111111111",
]);

/** The public key that an address encodes. Undefined if `text` isn't an address. */
export function decodeSolanaAddress(text: string): Uint8Array | undefined {
  // Every address has 32 to 44 characters, and decoding time grows with the square of the length.
  if (text.length < 32 || text.length > 44) return undefined;
  try {
    const publicKey = base58.decode(text);
    return publicKey.length === SOLANA_PUBLIC_KEY_LENGTH ? publicKey : undefined;
  } catch {
    return undefined;
  }
}

export function encodeSolanaAddress(publicKey: Uint8Array): string {
  if (publicKey.length !== SOLANA_PUBLIC_KEY_LENGTH) {
    throw new Error("Invalid Solana public key length");
  }
  return base58.encode(publicKey);
}

/** Spaces around an address make it invalid. */
export const isValidSolanaAddress = (text: string): boolean =>
  decodeSolanaAddress(text) !== undefined;

export const isValidSolanaRecipient = (text: string): boolean =>
  isValidSolanaAddress(text) && !SYSTEM_ADDRESSES.has(text);
