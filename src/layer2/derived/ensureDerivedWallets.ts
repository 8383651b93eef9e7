// Every account of today owns wallets on the layer-2 chain and on the other chains, which come out of its recovery
// phrase. This makes sure that they are there. A key is in the vault before any store hears of it, and nothing is
// written for an account that has been deleted or renamed meanwhile.
import { isLegacyAddress } from "@/base/addresses/addresses";
import { retryOnce } from "@/base/async/retryOnce";
import { createSingleFlight } from "@/base/async/singleFlight";
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import type { DerivedWallets } from "@/otherassets/derived/deriveWallets";
import { derive, writeOtherAssetsWallet } from "@/otherassets/derived/otherAssetsWallet";
import {
  isDerivableAccount,
  belongsToNamesake,
  isStillThere,
  phraseOf,
  type DerivableAccount,
  type WalletOwner,
} from "@/otherassets/derived/walletOwner";
import { deleteAccountSecrets } from "@/security/vault/deleteAccountSecrets";
import { saveVexaSecret } from "@/security/vault/persistSecrets";
import type { UserAccount } from "@/user/accounts/account";
import { useVexaStore, VEXA_ACCOUNT_TYPE, type VexaAccount } from "@/user/layer2/useVexaStore";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import { isOtherAssetsSetupComplete } from "@/user/otherAssets/walletSet";
import { ensureVexaOnBoarded } from "../ensureVexaOnBoarded";

type Outcome = "skipped" | "present" | "created" | "failed";

export type DerivedWalletsResult = {
  vexa: Outcome;
  otherAssets: Outcome;
  /** The layer-2 service knows whose the layer-2 address is. */
  onBoarded: boolean;
  /** "otherNetwork": the account's name stands for wallets of another network mode. */
  skipped?: "legacy" | "noMnemonic" | "otherNetwork";
  failed?: true;
};

async function writeVexaWallet(owner: WalletOwner, wallet: DerivedWallets["vexa"]): Promise<void> {
  const { name, networkMode } = owner;
  const { address, privateKey } = wallet;
  const stored = () => {
    const entry = entryOf(useVexaStore.getState().accounts, name);
    return entry?.address ? entry : undefined;
  };
  const isTaken = () => (stored()?.address ?? address) !== address;
  if (isTaken()) return;

  // The chain client is large, and most accounts have their wallet.
  const { newVexaAccount } = await import("./newVexaAccount");
  const entry = { ...(stored() ?? (await newVexaAccount(wallet, networkMode))), privateKey };
  await saveVexaSecret(entry);
  // The user may have brought in a layer-2 account of another key since.
  if (!isStillThere(owner) || isTaken()) return deleteAccountSecrets(owner, entry, undefined, true);
  useVexaStore.getState().upsertAccount(name, { ...entry, ...stored(), privateKey });
}

/**
 * Opens the layer-2 account of a main account at the user's own word, and makes it known to the layer-2 service. Rejects
 * when it can't be opened; false when the main account has gone meanwhile.
 */
export async function createVexaWallet(
  account: DerivableAccount,
  networkMode: NetworkMode,
): Promise<boolean> {
  const owner = { name: account.name, networkMode, mnemonic: phraseOf(account) };
  await writeVexaWallet(owner, (await derive(owner)).vexa);
  const opened = entryOf(useVexaStore.getState().accounts, account.name);
  if (opened?.address) await ensureVexaOnBoarded(account, opened.address, networkMode);
  return !!opened?.address;
}

const FAILED: DerivedWalletsResult = {
  vexa: "failed",
  otherAssets: "failed",
  onBoarded: false,
  failed: true,
};

async function createMissingWallets(
  account: UserAccount,
  networkMode: NetworkMode,
): Promise<DerivedWalletsResult> {
  const skip = (skipped: DerivedWalletsResult["skipped"]): DerivedWalletsResult => ({
    vexa: "skipped",
    otherAssets: "skipped",
    onBoarded: false,
    skipped,
  });
  if (isLegacyAddress(account.shortAddress ?? "")) return skip("legacy");
  if (!isDerivableAccount(account)) return skip("noMnemonic");

  const owner = { name: account.name, networkMode, mnemonic: phraseOf(account) };
  const storedVexa = () => entryOf(useVexaStore.getState().accounts, owner.name);
  const vexa = storedVexa();
  const others = otherAssetsAccountOf(owner.name);
  if ([vexa, others].some((entry) => belongsToNamesake(entry, networkMode)))
    return skip("otherNetwork");

  const isDerived = (entry: VexaAccount) => entry.type === VEXA_ACCOUNT_TYPE.derived;
  const needsVexa = !vexa?.address || (isDerived(vexa) && !vexa.privateKey);
  const needsOthers = !isOtherAssetsSetupComplete(others, networkMode);
  if (needsVexa || needsOthers) {
    const derived = await retryOnce("Wallet derivation", () => derive(owner));
    if (!derived.ok) return FAILED;
    if (needsOthers) await writeOtherAssetsWallet(owner, derived.value.networks);
    if (needsVexa) await writeVexaWallet(owner, derived.value.vexa);
  }

  const opened = storedVexa();
  return {
    vexa: needsVexa ? "created" : "present",
    otherAssets: needsOthers ? "created" : "present",
    onBoarded:
      !!opened?.address &&
      isDerived(opened) &&
      (await ensureVexaOnBoarded(account, opened.address, networkMode)),
  };
}

const joinRun = createSingleFlight<DerivedWalletsResult>();

/** Calls for the same account share one run. Never rejects. */
export const ensureDerivedWallets = (
  account: UserAccount,
  networkMode: NetworkMode,
): Promise<DerivedWalletsResult> =>
  joinRun(`${networkMode}|${account.detectorRootKey ?? ""}|${account.name}`, () =>
    createMissingWallets(account, networkMode).catch((error: unknown) => {
      console.error("Failed to open the derived wallets", messageOf(error));
      return FAILED;
    }),
  );
