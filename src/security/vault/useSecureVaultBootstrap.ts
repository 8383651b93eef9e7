// Loads the accounts' secrets at startup. It sets the vault to ready even if a step fails, and one account's failure
// doesn't keep the others from getting their secrets.
import { useEffect } from "react";
import { messageOf } from "@/base/errors/messageOf";
import { storage } from "@/base/storage/storage";
import { whenTextsAreSettled } from "@/base/settings/useAppSettingsStore";
import { i18n } from "@/i18n/i18n";
import { systemAlert } from "@/platform/systemAlert";
import { finishRename } from "@/user/accounts/useUserStore";
import { finishDeletions } from "./deleteAccountSecrets";
import { hydrateSecretsFromVault } from "./hydrateSecrets";
import { persistSecretsFromState } from "./persistSecrets";
import { onSecretHoldersChanged, SECRET_STORES, waitForSecretStores } from "./secretHolders";
import { secureVault } from "./secureVault";
import { useVaultStore } from "./useVaultStore";
import { migrateWalletConnectKeychain } from "./walletConnectStorage";

const STORES_TIMEOUT_MS = 10_000;
const SECRET_MIGRATION_KEY = "secure-vault:migration:v1";

/**
 * Moves secrets that the stores still save unencrypted. Once per installation, also moves the WalletConnect keychain of
 * older versions.
 */
async function migrateSecretsToVault(): Promise<void> {
  await persistSecretsFromState();
  if ((await storage.getItem(SECRET_MIGRATION_KEY)) === "1") return;
  await migrateWalletConnectKeychain();
  await storage.setItem(SECRET_MIGRATION_KEY, "1");
}

function watchSecretHolders(): void {
  onSecretHoldersChanged(() => {
    persistSecretsFromState().catch((error: unknown) =>
      console.warn("Keys could not be moved to the vault", messageOf(error)),
    );
  });
}

async function bootstrap(): Promise<void> {
  let error: string | undefined;
  const attempt = async <T>(step: () => Promise<T>): Promise<T | undefined> => {
    try {
      return await step();
    } catch (failure) {
      console.warn("Secure vault bootstrap failed", messageOf(failure));
      error ??= messageOf(failure);
      return undefined;
    }
  };

  // Start by finishing an interrupted rename, since layer-2 accounts and wallets on other chains are found by account
  // name.
  const renamed = finishRename().catch((failure: unknown) =>
    console.warn("An interrupted rename could not be finished", messageOf(failure)),
  );
  const statusRequest = attempt(secureVault.status);
  // Each store gets its keys as soon as it has loaded, without waiting for one that can't be read.
  const hydrations = SECRET_STORES.map(async (store) => {
    await store.persist.whenLoaded();
    return (await attempt(() => hydrateSecretsFromVault(store)))?.missing ?? [];
  });
  if (!(await waitForSecretStores(STORES_TIMEOUT_MS))) {
    error ??= "VAULT_STORE_HYDRATION_TIMEOUT";
    const status = await statusRequest;
    await Promise.all(hydrations.filter((_, index) => SECRET_STORES[index]?.persist.hasLoaded()));
    useVaultStore.getState().setReady({ mode: "degraded", status, error });
  }
  const missing = (await Promise.all(hydrations)).flat();
  await renamed;
  const status = await statusRequest;
  watchSecretHolders();
  await attempt(migrateSecretsToVault);

  const isComplete = status?.available && !error && missing.length === 0;
  useVaultStore
    .getState()
    .setReady({ mode: isComplete ? "vault" : "degraded", status, missing, error });
  // If the status request failed, try again: a disk that was full at first may have room by now.
  const isVaultMissing = async () => !(status ?? (await attempt(secureVault.status)))?.available;
  if (missing.length > 0) {
    await whenTextsAreSettled();
    systemAlert.show({
      title: i18n.t("wallet:secureVault.missingTitle"),
      message: i18n.t("wallet:secureVault.missingMessage"),
    });
  } else if (await isVaultMissing()) {
    await whenTextsAreSettled();
    systemAlert.show({
      title: i18n.t("own:vaultMissing.title"),
      message: i18n.t("own:vaultMissing.message"),
    });
  }
  // Last, because a vault that doesn't respond must not delay the app.
  await attempt(finishDeletions);
}

let started: Promise<void> | undefined;

/** Runs only once per process, so code that runs without the app's screens can call it too. Never rejects. */
export const startSecureVault = (): Promise<void> => (started ??= bootstrap());

export const useSecureVaultBootstrap = (): void => useEffect(() => void startSecureVault(), []);
