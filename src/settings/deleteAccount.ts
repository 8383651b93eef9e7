import { withVault } from "@/security/vault/secureVault";
import { useUserStore } from "@/user/accounts/useUserStore";

/** What the user types before an account is deleted; the same in every language. */
export const deleteConfirmText = (accountName: string): string =>
  `I hereby confirm to delete account ${accountName}.`;

/** Ends when the account and its keys have left the device, so that nobody closes the app too early. */
export async function deleteFromDevice(accountName: string): Promise<void> {
  useUserStore.getState().deleteAccount(accountName);
  // The vault works in turn: what comes now comes after the keys of the account have gone.
  const keysAreGone = withVault(async () => undefined);
  await Promise.allSettled([useUserStore.persist.flush(), keysAreGone]);
}
