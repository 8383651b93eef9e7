// Whether an account's stored wallets suit a network mode, and how newly derived ones are taken in. Bitcoin
// and Zcash have other addresses on the main net than elsewhere; the other chains have one for all.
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

/** The wallet on a network, unless it belongs to another network mode. */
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

/** Every asset has its wallet, with an address and, in memory, its key. */
export const isOtherAssetsSetupComplete = (
  account: OtherAssetsAccount | undefined,
  networkMode: string,
): boolean =>
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.every(({ id, network }) => {
    const wallet = currentWallet(account, network, networkMode);
    return !!(wallet?.assets[id] && wallet.address && wallet.privateKey);
  });

/**
 * The stored wallets with the derived ones laid over them. Balances stay, and so does a stored wallet of
 * another address: only one that belongs to another network mode gives way.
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
