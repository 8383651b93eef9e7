// A legacy recovery phrase has several accounts, which are imported together.
import { LIMITED_ACCOUNT } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { ApiError, getErrorTransKey } from "@/base/errors/apiError";
import { HttpError } from "@/base/http/httpError";
import { rpcErrorOf } from "@/base/http/rpcError";
import { getAppIdByNetworkMode } from "@/base/network/endpoints";
import type { TextKey } from "@/i18n/keys";
import { accountNetworkMode } from "@/user/accounts/account";
import { freeNames } from "@/user/accounts/accountName";
import { useUserStore } from "@/user/accounts/useUserStore";
import { hasKeys } from "@/user/secrets/accountSecrets";
import { accountGenerateFromMnemonic, importViewOnlyAccount } from "../../node/legacyAccount";
import { legacyAccount } from "./accountRecord";
import { saveSecrets, storeAccounts } from "./activationSteps";

export type FoundAccount = {
  sequenceNumber: number;
  name: string;
  kelvAddress: string;
  privateKey: string;
};

const storedAccountsOf = (networkMode: NetworkMode) =>
  useUserStore.getState().accounts.filter((one) => accountNetworkMode(one) === networkMode);

/**
 * Finds a phrase's accounts and names them. Accounts that are already on this device keep their names, and new ones get
 * names that aren't taken.
 */
export async function findLegacyAccounts(
  words: string[],
  baseName: string,
  networkMode: NetworkMode,
): Promise<FoundAccount[]> {
  const found = (await accountGenerateFromMnemonic(words, networkMode)).slice(0, LIMITED_ACCOUNT);
  const names = freeNames(baseName, found.length, useUserStore.getState().accounts);
  const stored = storedAccountsOf(networkMode);
  return found.map(({ sequenceNumber, account: { kelvAddress, privateKey } }) => ({
    sequenceNumber,
    kelvAddress,
    privateKey,
    name: stored.find((one) => one.kelvAddress === kelvAddress)?.name ?? names.shift()!,
  }));
}

/** The phrase is invalid only if the node itself says so. Any other error comes from the connection or the server. */
export function searchErrorKey(error: unknown): TextKey {
  const cause = error instanceof ApiError ? error.cause : error;
  if (cause instanceof HttpError && rpcErrorOf(cause.response?.data)) {
    return "wallet:importAccount.invalidPhraseDetected";
  }
  return getErrorTransKey(error) === "common:networkError"
    ? "common:pleaseCheckYourInternetConnection"
    : "common:serverError";
}

/** Imports either all accounts or none. The first one becomes the current account. */
export async function importLegacyAccounts(
  found: readonly FoundAccount[],
  networkMode: NetworkMode,
): Promise<void> {
  const appID = getAppIdByNetworkMode(networkMode, useUserStore.getState().customizedNetworks);
  const importOne = async ({ name, privateKey }: FoundAccount) => {
    const onboarded = await importViewOnlyAccount(
      { appID, privateKey, storePrivateKey: false },
      networkMode,
    );
    const stored = storedAccountsOf(networkMode).find(({ userID }) => userID === onboarded.userID);
    if (stored && hasKeys(stored)) return { name: stored.name };
    const chosen = { name: stored?.name ?? name, networkMode, privateKey };
    const account = legacyAccount(onboarded, chosen);
    await saveSecrets(account);
    return { name: account.name, account };
  };
  const imported = await Promise.all(found.map(importOne));
  const [first] = imported;
  if (!first) throw new Error("There are no accounts to import");
  await storeAccounts(
    imported.flatMap(({ account }) => account ?? []),
    first.name,
  );
}
