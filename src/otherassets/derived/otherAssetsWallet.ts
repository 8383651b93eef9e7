// The wallets of an account on the other chains. A key is in the vault before the store hears of it, and nothing is
// written for an account that has been deleted or renamed meanwhile.
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { deleteAccountSecrets } from "@/security/vault/deleteAccountSecrets";
import { saveOtherAssetsSecrets } from "@/security/vault/persistSecrets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { isOtherAssetsSetupComplete, mergeOtherAssetsNetworks } from "@/user/otherAssets/walletSet";
import type { DerivedWallets } from "./deriveWallets";
import { belongsToNamesake, isStillThere, type WalletOwner } from "./walletOwner";

/** Most accounts have all their wallets, and don't need the code that derives them. */
export const derive = async ({ mnemonic, networkMode }: WalletOwner): Promise<DerivedWallets> =>
  (await import("./deriveWallets")).deriveWallets(mnemonic, networkMode);

export async function writeOtherAssetsWallet(
  owner: WalletOwner,
  networks: DerivedWallets["networks"],
): Promise<void> {
  const { name, networkMode } = owner;
  const merged = (): OtherAssetsAccount => {
    const stored = otherAssetsAccountOf(name);
    return {
      type: stored?.type ?? 0,
      networks: mergeOtherAssetsNetworks(stored, networks, networkMode),
      networkMode,
    };
  };
  const wallets = merged();
  await saveOtherAssetsSecrets(wallets);
  if (!isStillThere(owner)) return deleteAccountSecrets(owner, undefined, wallets, true);
  // Balances may have been read since.
  useOtherAssetsStore.getState().upsertAccount(name, merged());
}

/** Completes wallets on the other chains that were begun, or that lack an asset added since. */
export async function ensureOtherAssetsNetworks(
  mnemonic: string,
  name: string,
  networkMode: NetworkMode,
): Promise<void> {
  const stored = otherAssetsAccountOf(name);
  if (!stored || belongsToNamesake(stored, networkMode)) return;
  if (isOtherAssetsSetupComplete(stored, networkMode)) return;
  const owner = { name, networkMode, mnemonic };
  await writeOtherAssetsWallet(owner, (await derive(owner)).networks);
}

/** For an account that has none yet. Rejects when they can't be opened. */
export async function createOtherAssetsWallet(
  name: string,
  mnemonic: string,
  networkMode: NetworkMode,
): Promise<void> {
  const { accounts, upsertAccount } = useOtherAssetsStore.getState();
  const stored = entryOf(accounts, name);
  if (belongsToNamesake(stored, networkMode)) throw new Error("The name stands for other wallets");
  if (!stored) upsertAccount(name, { type: 0, networks: {}, networkMode });
  await ensureOtherAssetsNetworks(mnemonic, name, networkMode);
}
