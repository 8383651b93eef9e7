// Every account of today owns wallets on the layer-2 chain and on the other chains, which come out of its recovery
// phrase. This makes sure that they are there. A key is in the vault before any store hears of it, and nothing is
// written for an account that has been deleted or renamed meanwhile.
import { isLegacyAddress } from "@/base/addresses/addresses";
import { retryOnce } from "@/base/async/retryOnce";
import { createSingleFlight } from "@/base/async/singleFlight";
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/failures/messageOf";
import {
  accountNetworkMode,
  isDAZAccount,
  type DAZAccount,
  type UserAccount,
} from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { ensureVexaOnBoarded } from "../ensureVexaOnBoarded";
import { useVexaStore, VEXA_ACCOUNT_TYPE, type VexaAccount } from "@/user/layer2/useVexaStore";
import { deleteAccountSecrets } from "@/security/vault/deleteAccountSecrets";
import { saveOtherAssetsSecrets, saveVexaSecret } from "@/security/vault/persistSecrets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { isOtherAssetsSetupComplete, mergeOtherAssetsNetworks } from "@/user/otherAssets/walletSet";
import type { DerivedWallets } from "./deriveWallets";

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

type DerivableAccount = DAZAccount & { mnemonic: string[] };

export const isDerivableAccount = (account: UserAccount | undefined): account is DerivableAccount =>
  !!account &&
  isDAZAccount(account) &&
  !isLegacyAddress(account.shortAddress ?? "") &&
  !!account.mnemonic?.length;

/** Whose wallets they are. */
type Owner = { name: string; networkMode: NetworkMode; mnemonic: string };

const phraseOf = ({ mnemonic }: DerivableAccount) => mnemonic.join(" ");

const isStillThere = ({ name, networkMode, mnemonic }: Owner): boolean =>
  useUserStore
    .getState()
    .accounts.some(
      (account) =>
        account.name === name &&
        accountNetworkMode(account) === networkMode &&
        isDerivableAccount(account) &&
        phraseOf(account) === mnemonic,
    );

const forgetKeys = (
  { name, networkMode }: Owner,
  vexa?: VexaAccount,
  others?: OtherAssetsAccount,
) => deleteAccountSecrets({ name, networkMode }, vexa, others, true);

/** Most accounts have all their wallets, and don't need the code that derives them. */
const loadParts = () => import("./deriveWallets");

const derive = async ({ mnemonic, networkMode }: Owner): Promise<DerivedWallets> =>
  (await loadParts()).deriveWallets(mnemonic, networkMode);

async function writeOtherAssetsWallet(
  owner: Owner,
  networks: DerivedWallets["networks"],
): Promise<void> {
  const { name, networkMode } = owner;
  const merged = (): OtherAssetsAccount => {
    const stored = entryOf(useOtherAssetsStore.getState().accounts, name);
    return {
      type: stored?.type ?? 0,
      networks: mergeOtherAssetsNetworks(stored, networks, networkMode),
      networkMode,
    };
  };
  const wallets = merged();
  await saveOtherAssetsSecrets(wallets);
  if (!isStillThere(owner)) return forgetKeys(owner, undefined, wallets);
  // Balances may have been read since.
  useOtherAssetsStore.getState().upsertAccount(name, merged());
}

async function writeVexaWallet(owner: Owner, wallet: DerivedWallets["vexa"]): Promise<void> {
  const { name, networkMode } = owner;
  const { address, privateKey } = wallet;
  const stored = () => {
    const entry = entryOf(useVexaStore.getState().accounts, name);
    return entry?.address ? entry : undefined;
  };
  const isTaken = () => (stored()?.address ?? address) !== address;
  if (isTaken()) return;

  const { newVexaAccount } = await loadParts();
  const entry = { ...(stored() ?? (await newVexaAccount(wallet, networkMode))), privateKey };
  await saveVexaSecret(entry);
  // The user may have brought in a layer-2 account of another key since.
  if (!isStillThere(owner) || isTaken()) return forgetKeys(owner, entry);
  useVexaStore.getState().upsertAccount(name, { ...entry, ...stored(), privateKey });
}

/** It stands under the name of this account, but belongs to a namesake in another network mode. */
const isNamesakes = (entry: { networkMode?: string } | undefined, networkMode: NetworkMode) =>
  !!entry?.networkMode && entry.networkMode !== networkMode;

const FAILED: DerivedWalletsResult = {
  vexa: "failed",
  otherAssets: "failed",
  onBoarded: false,
  failed: true,
};

async function openDerivedWallets(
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
  const others = entryOf(useOtherAssetsStore.getState().accounts, owner.name);
  if ([vexa, others].some((entry) => isNamesakes(entry, networkMode))) return skip("otherNetwork");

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
    openDerivedWallets(account, networkMode).catch((error: unknown) => {
      console.error("Failed to open the derived wallets", messageOf(error));
      return FAILED;
    }),
  );

/** Completes wallets on the other chains that were begun, or that lack an asset added since. */
export async function ensureOtherAssetsNetworks(
  mnemonic: string,
  name: string,
  networkMode: NetworkMode,
): Promise<void> {
  const stored = entryOf(useOtherAssetsStore.getState().accounts, name);
  if (!stored || isNamesakes(stored, networkMode)) return;
  if (isOtherAssetsSetupComplete(stored, networkMode)) return;
  const owner = { name, networkMode, mnemonic };
  await writeOtherAssetsWallet(owner, (await derive(owner)).networks);
}
