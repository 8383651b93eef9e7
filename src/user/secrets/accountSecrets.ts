// Which fields of the stores' entries are secret, and how the vault stores them. IDs and field names must not change,
// since users' devices already have records with them.
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import {
  accountIdentity,
  accountNetworkMode,
  isDAZAccount,
  type UserAccount,
} from "../accounts/account";

type Value = string | string[] | undefined;
type Fields = Record<string, Value>;
export type SecretRecord = { v: 1 } & Record<string, Value | 1>;

/** An entry of the layer-2 store, or a wallet on one of the other chains. */
export type KeyHolder = { address?: string; privateKey?: string };

export const kelvSecretId = (networkMode: string, identity: string) =>
  `kelv:${networkMode}:${identity}`;
export const legacySecretId = (networkMode: string, identity: string) =>
  `${kelvSecretId(networkMode, identity)}:legacy`;
export const vexaSecretId = (networkMode = "", address: string) =>
  `vexa:${networkMode || DEFAULT_NETWORK_MODE.MAIN_NET}:${address}`;
export const otherAssetsSecretId = (networkMode = "", address: string) =>
  `oa:${networkMode || DEFAULT_NETWORK_MODE.MAIN_NET}:${address}`;

export const accountSecretId = (account: UserAccount): string =>
  (isDAZAccount(account) ? kelvSecretId : legacySecretId)(
    accountNetworkMode(account),
    accountIdentity(account),
  );

/**
 * Aliases and their original fields. The vault stores only the originals. Legacy accounts have no aliases: their
 * `privateKey` is the original.
 */
const SECRET_ALIASES = {
  privateKey: "spendKeyRootSeed",
  viewKey: "valueRootSeed",
  serialNumberKey: "serialNumberRootSeed",
} as const;

function secretsOf(account: UserAccount): Fields {
  const { privateKey, viewKey, serialNumberKey } = account;
  if (!isDAZAccount(account)) {
    return { privateKey, spendKey: account.spendKey, viewKey, serialNumberKey };
  }
  return {
    mnemonic: account.mnemonic,
    spendKeyRootSeed: account.spendKeyRootSeed || privateKey,
    serialNumberRootSeed: account.serialNumberRootSeed || serialNumberKey,
    valueRootSeed: account.valueRootSeed || viewKey,
    valueRootSeedNvt: account.valueRootSeedNvt,
    publicRandRootSeed: account.publicRandRootSeed,
  };
}

function toRecord(fields: Fields): SecretRecord | undefined {
  const held = Object.entries(fields).filter(([, value]) => value?.length);
  return held.length > 0 ? { v: 1, ...Object.fromEntries(held) } : undefined;
}

export const accountSecretRecord = (account: UserAccount) => toRecord(secretsOf(account));
export const privateKeyRecord = ({ privateKey }: KeyHolder) => toRecord({ privateKey });

/** Whether the record has at least one of the keys that an account needs to pay. */
export const canSign = (record: SecretRecord | undefined): boolean =>
  !!(record?.mnemonic || record?.spendKeyRootSeed || record?.privateKey || record?.spendKey);

/** False if this device doesn't have the account's keys. */
export const hasKeys = (account: UserAccount): boolean => canSign(accountSecretRecord(account));

const without = <T extends object>(entry: T, fields: readonly string[]): T =>
  Object.fromEntries(Object.entries(entry).filter(([name]) => !fields.includes(name))) as T;

export const withoutAccountSecrets = (account: UserAccount): UserAccount =>
  without(account, [
    ...Object.keys(secretsOf(account)),
    ...(isDAZAccount(account) ? Object.keys(SECRET_ALIASES) : []),
  ]);

export const withoutPrivateKey = <T extends KeyHolder>(holder: T): T =>
  without(holder, ["privateKey"]);

const isSecret = (value: unknown): value is string | string[] =>
  typeof value === "string" || (Array.isArray(value) && value.every((w) => typeof w === "string"));

/** Returns the account with the secrets from its record. Fields that the record lacks stay as they are. */
export function withAccountSecrets(account: UserAccount, record: object): UserAccount {
  const names = Object.keys(secretsOf(account));
  const kept = Object.entries(record).filter(
    ([name, value]) => names.includes(name) && isSecret(value),
  );
  const secrets = Object.fromEntries(kept);
  if (isDAZAccount(account)) {
    for (const [alias, original] of Object.entries(SECRET_ALIASES)) {
      if (secrets[original]) secrets[alias] = secrets[original];
    }
  }
  return { ...account, ...secrets };
}

export const withPrivateKey = <T extends KeyHolder>(holder: T, record: object): T =>
  "privateKey" in record && typeof record.privateKey === "string"
    ? { ...holder, privateKey: record.privateKey }
    : holder;
