// A legacy recovery phrase holds several accounts; all of them are taken in together.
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
 * The accounts of a phrase under the names that they will bear: an account that is there already keeps its own, no
 * other gets a name that somebody has.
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

/** Only an answer of the node itself says that the phrase is none. */
export function searchErrorKey(error: unknown): TextKey {
  const cause = error instanceof ApiError ? error.cause : error;
  if (cause instanceof HttpError && rpcErrorOf(cause.response?.data)) {
    return "wallet:importAccount.invalidPhraseDetected";
  }
  return getErrorTransKey(error) === "common:networkError"
    ? "common:pleaseCheckYourInternetConnection"
    : "common:serverError";
}

/** Either all are taken in or none. The first one becomes the current account. */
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
  if (!first) throw new Error("There is no account to take in");
  await storeAccounts(
    imported.flatMap(({ account }) => account ?? []),
    first.name,
  );
}
