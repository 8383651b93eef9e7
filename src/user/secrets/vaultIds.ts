/**
 * The IDs of records known to be in the vault since the app started. Stores leave out only these records' secrets when
 * they save.
 */
const idsInVault = new Set<string>();

export const isInVault = (id: string): boolean => idsInVault.has(id);
export const markInVault = (id: string): void => void idsInVault.add(id);
export const unmarkInVault = (id: string): void => void idsInVault.delete(id);
