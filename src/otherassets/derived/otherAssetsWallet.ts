// Creates and completes an account's wallets on the other chains. Keys are saved in the vault before the store gets the
// wallets. If the account was deleted or renamed in the meantime, the keys are deleted from the vault, except those
// that another account uses.
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { deleteAccountSecrets } from "@/security/vault/deleteAccountSecrets";
import { saveOtherAssetsSecrets } from "@/security/vault/persistSecrets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { isOtherAssetsSetupComplete, mergeOtherAssetsNetworks } from "@/user/otherAssets/walletSet";
import type { DerivedWallets } from "./deriveWallets";
import { belongsToOtherNetworkMode, isStillThere, type WalletOwner } from "./walletOwner";

/** Loads the code on demand, since most accounts already have all their wallets. */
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
  const isAdded = await saveOtherAssetsSecrets(wallets, () => {
    if (!isStillThere(owner)) return false;
    // Merged again, since balances may have been loaded in the meantime.
    useOtherAssetsStore.getState().upsertAccount(name, merged());
    return true;
  });
  if (!isAdded) await deleteAccountSecrets(owner, undefined, wallets, true);
}

/** Completes an account's wallets if their creation was interrupted, or if assets have been added to the app since. */
export async function ensureOtherAssetsNetworks(
  mnemonic: string,
  name: string,
  networkMode: NetworkMode,
): Promise<void> {
  const stored = otherAssetsAccountOf(name);
  if (!stored || belongsToOtherNetworkMode(stored, networkMode)) return;
  if (isOtherAssetsSetupComplete(stored, networkMode)) return;
  const owner = { name, networkMode, mnemonic };
  await writeOtherAssetsWallet(owner, (await derive(owner)).networks);
}

/** Creates the wallets of an account that has none yet. Rejects if that fails. */
export async function createOtherAssetsWallet(
  name: string,
  mnemonic: string,
  networkMode: NetworkMode,
): Promise<void> {
  const { accounts, upsertAccount } = useOtherAssetsStore.getState();
  const stored = entryOf(accounts, name);
  if (belongsToOtherNetworkMode(stored, networkMode))
    throw new Error("Wallets in another network mode already have this name");
  if (!stored) upsertAccount(name, { type: 0, networks: {}, networkMode });
  await ensureOtherAssetsNetworks(mnemonic, name, networkMode);
}
