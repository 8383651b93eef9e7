// The derivation paths of the chains' keys. Other wallets use the same ones, so they find the same keys.
import type { BitcoinNet } from "@/base/addresses/bitcoinAddress";
import { ZCASH_COIN_TYPE, type ZcashNet } from "@/base/addresses/zcashAddress";
import { isEvmNetwork, type OtherAssetsNetwork } from "@/base/config/otherAssets";

/** The EVM chains and the layer-2 chain share their keys. */
export function getPathForChain(network: OtherAssetsNetwork, index = 0): string {
  if (isEvmNetwork(network)) return `m/44'/60'/0'/0/${index}`;
  switch (network) {
    case "tron":
      return `m/44'/195'/0'/0/${index}`;
    case "solana":
      throw new Error("Solana keys are ed25519 and have no BIP-32 path");
    case "bitcoin":
      throw new Error("Bitcoin keys use a network-dependent BIP84 path");
    case "zcash":
      throw new Error("Zcash keys use a network-dependent BIP44 coin type");
  }
}

export const bitcoinPathFor = (net: BitcoinNet, index = 0): string =>
  `m/84'/${net === "mainnet" ? 0 : 1}'/0'/0/${index}`;

export const zcashPathFor = (net: ZcashNet, index = 0): string =>
  `m/44'/${ZCASH_COIN_TYPE[net]}'/0'/0/${index}`;
