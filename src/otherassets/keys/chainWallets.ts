// Derives each chain's wallet from a seed: its key and the matching address.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import { HDKey } from "@scure/bip32";
import {
  BITCOIN_COMPRESSED_PUBLIC_KEY_LENGTH,
  bitcoinP2wpkhAddress,
  type BitcoinNet,
} from "@/base/addresses/bitcoinAddress";
import { withEvmChecksum } from "@/base/addresses/evmAddress";
import { encodeSolanaAddress, SOLANA_DERIVATION_PATH } from "@/base/addresses/solanaAddress";
import {
  ZCASH_COMPRESSED_PUBLIC_KEY_LENGTH,
  type ZcashNet,
  zcashP2pkhAddress,
} from "@/base/addresses/zcashAddress";
import { ed25519, secp256k1 } from "./curves";
import { bitcoinPathFor, zcashPathFor } from "./paths";
import { deriveSlip10Ed25519 } from "./slip10";

// Private keys are 64 hexadecimal digits, without "0x".
export type HdWalletEntry = { path: string; privateKey: string; address: string };
export type UtxoChainWallet = HdWalletEntry & { publicKey: string };
export type SolanaWalletKey = { address: string; privateKey: string };

function nodeAt(seed: Uint8Array, path: string): HDKey {
  const root = HDKey.fromMasterSeed(seed);
  try {
    return root.derive(path);
  } catch {
    throw new Error(`Invalid derivation path: ${path}`);
  }
}

/** Also used for Tron, whose addresses are converted from EVM addresses. */
export function deriveEvmWallet(seed: Uint8Array, path: string): HdWalletEntry {
  const { privateKey } = nodeAt(seed, path);
  if (!privateKey) throw new Error("Failed to derive private key");
  const point = secp256k1.getPublicKey(privateKey, false).slice(1);
  const address = withEvmChecksum(`0x${bytesToHex(keccak_256(point).slice(-20))}`);
  return { path, privateKey: bytesToHex(privateKey), address };
}

function deriveUtxoWallet(
  seed: Uint8Array,
  path: string,
  chain: { name: string; keyLength: number; addressOf: (publicKey: Uint8Array) => string },
): UtxoChainWallet {
  const { privateKey, publicKey } = nodeAt(seed, path);
  if (!privateKey || publicKey?.length !== chain.keyLength) {
    throw new Error(`${chain.name} key derivation did not produce a compressed key pair`);
  }
  return {
    path,
    address: chain.addressOf(publicKey),
    publicKey: bytesToHex(publicKey),
    privateKey: bytesToHex(privateKey),
  };
}

export const deriveBitcoinWallet = (seed: Uint8Array, net: BitcoinNet, index = 0) =>
  deriveUtxoWallet(seed, bitcoinPathFor(net, index), {
    name: "Bitcoin",
    keyLength: BITCOIN_COMPRESSED_PUBLIC_KEY_LENGTH,
    addressOf: (publicKey) => bitcoinP2wpkhAddress(publicKey, net),
  });

export const deriveZcashWallet = (seed: Uint8Array, net: ZcashNet, index = 0) =>
  deriveUtxoWallet(seed, zcashPathFor(net, index), {
    name: "Zcash",
    keyLength: ZCASH_COMPRESSED_PUBLIC_KEY_LENGTH,
    addressOf: (publicKey) => zcashP2pkhAddress(publicKey, net),
  });

export function deriveSolanaWallet(
  seed: Uint8Array,
  path: string = SOLANA_DERIVATION_PATH,
): SolanaWalletKey {
  const { privateKey } = deriveSlip10Ed25519(seed, path);
  const address = encodeSolanaAddress(ed25519.getPublicKey(privateKey));
  return { address, privateKey: bytesToHex(privateKey) };
}
