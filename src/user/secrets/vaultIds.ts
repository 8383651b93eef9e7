/** The records that the vault is known to hold in this run; only their secrets are left out of the stores' texts. */
const idsInVault = new Set<string>();

export const isInVault = (id: string): boolean => idsInVault.has(id);
export const markInVault = (id: string): void => void idsInVault.add(id);
export const unmarkInVault = (id: string): void => void idsInVault.delete(id);
