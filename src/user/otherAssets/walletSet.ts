// Checks whether an account's stored wallets fit a network mode, and merges newly derived ones into them. Bitcoin and
// Zcash have different addresses on mainnet and on testnets. The other chains use the same address everywhere.
import { bitcoinNetFor, isBitcoinAddressForNet } from "@/base/addresses/bitcoinAddress";
import { decodeZcashAddress, zcashNetFor } from "@/base/addresses/zcashAddress";
import {
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
  type OtherAssetsNetwork,
} from "@/base/config/otherAssets";
import type { OtherAssetsAccount, OtherAssetsNetworkWallet } from "./otherAssetsAccount";

type Wallet = OtherAssetsNetworkWallet | undefined;

export function isWalletForNetworkMode(
  network: OtherAssetsNetwork,
  wallet: Wallet,
  networkMode: string,
): boolean {
  const address = wallet?.address ?? "";
  if (network === "bitcoin") return isBitcoinAddressForNet(address, bitcoinNetFor(networkMode));
  if (network === "zcash") return decodeZcashAddress(address)?.net === zcashNetFor(networkMode);
  return true;
}

/** The account's wallet on a network, or undefined if it belongs to another network mode. */
const currentWallet = (
  account: OtherAssetsAccount | undefined,
  network: OtherAssetsNetwork,
  networkMode: string,
): Wallet => {
  const wallet = account?.networks[network];
  return isWalletForNetworkMode(network, wallet, networkMode) ? wallet : undefined;
};

export const getOtherAssetsNetworkAddress = (
  account: OtherAssetsAccount | undefined,
  network: OtherAssetsNetwork,
  networkMode: string,
): string | undefined => currentWallet(account, network, networkMode)?.address;

export const getBitcoinNetworkAccount = (
  account: OtherAssetsAccount | undefined,
  networkMode: string,
): Wallet => currentWallet(account, "bitcoin", networkMode);

export const getZcashNetworkAccount = (
  account: OtherAssetsAccount | undefined,
  networkMode: string,
): Wallet => currentWallet(account, "zcash", networkMode);

/** Whether every asset has a wallet with an address and, in memory, its private key. */
export const isOtherAssetsSetupComplete = (
  account: OtherAssetsAccount | undefined,
  networkMode: string,
): boolean =>
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.every(({ id, network }) => {
    const wallet = currentWallet(account, network, networkMode);
    return !!(wallet?.assets[id] && wallet.address && wallet.privateKey);
  });

/**
 * Merges the derived wallets into the stored ones. Balances are kept, and so are stored wallets with a different
 * address, unless they belong to another network mode.
 */
export function mergeOtherAssetsNetworks(
  stored: OtherAssetsAccount | undefined,
  derived: OtherAssetsAccount["networks"],
  networkMode: string,
): OtherAssetsAccount["networks"] {
  const merged = { ...stored?.networks };
  for (const [name, wallet] of Object.entries(derived)) {
    const kept = currentWallet(stored, wallet.network, networkMode);
    merged[name] = kept
      ? {
          ...kept,
          ...(kept.address === wallet.address && wallet),
          assets: { ...wallet.assets, ...kept.assets },
        }
      : wallet;
  }
  return merged;
}
