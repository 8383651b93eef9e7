// Activates an account that was created, imported, upgraded, or restored from a backup. It's stored only after the node
// knows it and the vault has its keys. Otherwise, the user could see an account that can't receive money, or that can't
// be opened again. If one of these steps fails, no account is stored, and the activation can be repeated.
import type { UserAccount } from "@/user/accounts/account";

export type ActivationSteps<A extends UserAccount> = {
  /** Tells the node about the account. */
  board?: (account: A) => Promise<unknown>;
  /** Registers the account's address with the name service. */
  register?: (account: A) => unknown;
  saveSecrets: (account: A) => Promise<unknown>;
  store: (account: A) => unknown;
  openDerivedWallets?: (account: A) => Promise<unknown>;
};

/** Skips missing steps, since not every kind of account needs all of them. `onStep` is called before each step. */
export async function activateAccount<A extends UserAccount>(
  account: A,
  steps: ActivationSteps<A>,
  onStep: (step: keyof ActivationSteps<A>) => void = () => undefined,
): Promise<void> {
  for (const step of ["board", "register", "saveSecrets", "store", "openDerivedWallets"] as const) {
    if (!steps[step]) continue;
    onStep(step);
    await steps[step](account);
  }
}
