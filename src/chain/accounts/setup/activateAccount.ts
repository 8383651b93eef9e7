// The one way by which an account comes into use, whether it was made, imported, upgraded or restored. An account
// is stored only when the node knows it and the vault holds its keys: else the user would be told of an account
// that can't receive, or that can't be opened again. A failed run has stored nothing and may be repeated.
import type { UserAccount } from "@/user/accounts/account";

export type ActivationSteps<A extends UserAccount> = {
  /** Makes the account known to the node. */
  board?: (account: A) => Promise<unknown>;
  /** Makes its short address known to the name service. */
  register?: (account: A) => unknown;
  saveSecrets: (account: A) => Promise<unknown>;
  store: (account: A) => unknown;
  openDerivedWallets?: (account: A) => Promise<unknown>;
};

/** A step that this kind of account doesn't take is left out. `onStep` hears of each before it begins. */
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
