// An account is made in two steps, with the user between them, who writes the recovery phrase down. Until the second
// one nothing is stored, and the node has nothing to look after.
import { PrivacyLevel } from "@/base/config/constants";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { createDAZAccount } from "../../node/dazAccount";
import { dazAccount } from "./accountRecord";
import { activateAccount, type ActivationSteps } from "./activateAccount";

export async function generateAccount(
  name: string,
  privacyLevel: PrivacyLevel,
): Promise<DAZAccount> {
  // The network that it begins on is the account's for ever.
  const networkMode = useUserStore.getState().currentAccountNetworkMode;
  const includeFullPrivacyAddress = privacyLevel === PrivacyLevel.fullPrivacy;
  const generated = await createDAZAccount(
    { includeFullPrivacyAddress, privacyLevel },
    networkMode,
  );
  return dazAccount(generated, { name, networkMode, privacyLevel });
}

/** Another account has taken the name while the phrase was written down. */
export class NameTakenError extends Error {
  override readonly name = "NameTakenError";
}

/** May be called again for the same account, whatever became of the call before. */
export async function finalizeAccount(
  account: DAZAccount,
  steps: ActivationSteps<DAZAccount>,
): Promise<void> {
  const { accounts, setCurrentAccount } = useUserStore.getState();
  const namesake = accounts.find(({ name }) => name === account.name);
  if (!namesake) return activateAccount(account, steps);
  const isThisOne =
    namesake.detectorRootKey === account.detectorRootKey &&
    accountNetworkMode(namesake) === accountNetworkMode(account);
  if (!isThisOne) throw new NameTakenError();
  setCurrentAccount(account.name);
}
