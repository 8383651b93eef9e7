import { sha256 } from "@noble/hashes/sha2.js";
import { concatBytes, hexToBytes } from "@noble/hashes/utils.js";
import { createBase58check } from "@scure/base";

const PREFIX = Uint8Array.of(0x41);
const base58check = createBase58check(sha256);

/** A key's address on Tron is its address on Ethereum in another dress. */
export const tronAddressOf = (evmAddress: string): string =>
  base58check.encode(concatBytes(PREFIX, hexToBytes(evmAddress.replace(/^0x/, ""))));
