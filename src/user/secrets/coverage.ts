/** The records that the vault is known to hold in this run; only their secrets are left out of the stores' texts. */
const covered = new Set<string>();

export const isCovered = (id: string): boolean => covered.has(id);
export const markCovered = (id: string): void => void covered.add(id);
export const unmarkCovered = (id: string): void => void covered.delete(id);
