// Creates an account's missing wallets on the layer-2 chain and on the other chains, derived from its recovery phrase.
// A key is saved in the vault before any store gets it, and nothing is kept for an account that has been deleted or
// renamed in the meantime.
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
  belongsToOtherNetworkMode,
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
  /** Whether the layer-2 service knows which account the layer-2 address belongs to. */
  onBoarded: boolean;
  /** "otherNetwork": the wallets stored under the account's name belong to another network mode. */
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

  // Loaded only when it's needed, since the chain client is large and most accounts already have their wallet.
  const { newVexaAccount } = await import("./newVexaAccount");
  const entry = { ...(stored() ?? (await newVexaAccount(wallet, networkMode))), privateKey };
  const isAdded = await saveVexaSecret(entry, () => {
    // In the meantime, the user may have imported a layer-2 account with another key.
    if (!isStillThere(owner) || isTaken()) return false;
    useVexaStore.getState().upsertAccount(name, { ...entry, ...stored(), privateKey });
    return true;
  });
  if (!isAdded) await deleteAccountSecrets(owner, entry, undefined, true);
}

/**
 * Creates a main account's layer-2 account when the user asks for it, and registers it with the layer-2 service.
 * Rejects if it can't be created. Resolves to false if the main account is gone by then.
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
  if ([vexa, others].some((entry) => belongsToOtherNetworkMode(entry, networkMode)))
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
