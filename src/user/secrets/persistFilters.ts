// What the stores save of their entries: everything except the secrets that are in the vault. A secret that isn't in
// the vault stays in the store, which may have the only copy.
import type { UserAccount } from "../accounts/account";
import {
  accountSecretId,
  otherAssetsSecretId,
  vexaSecretId,
  withoutAccountSecrets,
  withoutPrivateKey,
  type KeyHolder,
} from "./accountSecrets";
import { isInVault } from "./vaultIds";

export const stripUserAccountSecrets = (account: UserAccount): UserAccount =>
  isInVault(accountSecretId(account)) ? withoutAccountSecrets(account) : account;

export const stripVexaAccountSecret = <T extends KeyHolder & { networkMode?: string }>(
  entry: T,
): T =>
  entry.address && isInVault(vexaSecretId(entry.networkMode, entry.address))
    ? withoutPrivateKey(entry)
    : entry;

export function stripOtherAssetsAccountSecrets<
  W extends KeyHolder,
  T extends { networkMode?: string; networks: Partial<Record<string, W>> },
>(entry: T): T {
  const strip = (wallet: W | undefined) =>
    wallet?.address && isInVault(otherAssetsSecretId(entry.networkMode, wallet.address))
      ? withoutPrivateKey(wallet)
      : wallet;
  const networks = Object.entries(entry.networks).map(([name, wallet]) => [name, strip(wallet)]);
  return { ...entry, networks: Object.fromEntries(networks) as T["networks"] };
}
