import { withVault } from "@/security/vault/secureVault";
import { useUserStore } from "@/user/accounts/useUserStore";

/** What the user has to type before deleting an account; the same in every language. */
export const deleteConfirmText = (accountName: string): string =>
  `I hereby confirm to delete account ${accountName}.`;

/**
 * Deletes the account, and waits until it and its keys are gone from the device, so that the user doesn't close the app
 * too early. Also resolves if that fails.
 */
export async function deleteFromDevice(accountName: string): Promise<void> {
  useUserStore.getState().deleteAccount(accountName);
  // The vault handles requests in order, so this one finishes after the account's keys have been deleted.
  const keysAreGone = withVault(async () => undefined);
  await Promise.allSettled([useUserStore.persist.flush(), keysAreGone]);
}
