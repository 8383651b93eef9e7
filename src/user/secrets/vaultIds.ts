/**
 * The IDs of records that the app has found in the vault or written to it since it started. When stores save, they
 * leave out only these records' secrets.
 */
const idsInVault = new Set<string>();

export const isInVault = (id: string): boolean => idsInVault.has(id);
export const markInVault = (id: string): void => void idsInVault.add(id);
export const unmarkInVault = (id: string): void => void idsInVault.delete(id);
