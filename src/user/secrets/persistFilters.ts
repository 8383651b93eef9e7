// What the stores write of their entries: all of it, less the secrets that the vault holds. A secret that it
// does not hold stays in the text, which may be its only copy.
import type { UserAccount } from "../accounts/account";
import {
  accountSecretId,
  otherAssetsSecretId,
  vexaSecretId,
  withoutAccountSecrets,
  withoutKey,
  type KeyHolder,
} from "./accountSecrets";
import { isCovered } from "./coverage";

export const stripUserAccountSecrets = (account: UserAccount): UserAccount =>
  isCovered(accountSecretId(account)) ? withoutAccountSecrets(account) : account;

export const stripVexaAccountSecret = <T extends KeyHolder & { networkMode?: string }>(
  entry: T,
): T =>
  entry.address && isCovered(vexaSecretId(entry.networkMode, entry.address))
    ? withoutKey(entry)
    : entry;

export function stripOtherAssetsAccountSecrets<
  W extends KeyHolder,
  T extends { networkMode?: string; networks: Partial<Record<string, W>> },
>(entry: T): T {
  const strip = (wallet: W | undefined) =>
    wallet?.address && isCovered(otherAssetsSecretId(entry.networkMode, wallet.address))
      ? withoutKey(wallet)
      : wallet;
  const networks = Object.entries(entry.networks).map(([name, wallet]) => [name, strip(wallet)]);
  return { ...entry, networks: Object.fromEntries(networks) as T["networks"] };
}
