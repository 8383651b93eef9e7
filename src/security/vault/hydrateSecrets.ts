import { canSign } from "./accountSecrets";
import { restoreSecrets, secretHolders } from "./secretHolders";
import { withVault } from "./secureVault";

/**
 * Gives the accounts in memory the secrets that the vault holds. `missing` names those whose keys are neither
 * there nor in the stores. A record that can't be read counts as none and keeps no other one back.
 */
export const hydrateSecretsFromVault = (): Promise<{ missing: string[] }> =>
  withVault(async (vault) => {
    const records = new Map<string, object>();
    const read = async (id: string) => {
      const record = await vault.get(id).catch(() => null);
      if (record && typeof record === "object") records.set(id, record);
    };
    await Promise.all([...new Set(secretHolders().map(({ id }) => id))].map(read));
    restoreSecrets(records);
    const missing = secretHolders().filter(
      ({ id, record }) => !records.has(id) && !canSign(record),
    );
    return { missing: missing.map(({ name }) => name) };
  });
