// Creating an account takes two steps. In between, the user writes down the recovery phrase. Until the second step,
// nothing is stored on the device, and the node doesn't have to track the account.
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
  // An account always stays on the network that it was created on.
  const networkMode = useUserStore.getState().currentAccountNetworkMode;
  const includeFullPrivacyAddress = privacyLevel === PrivacyLevel.fullPrivacy;
  const generated = await createDAZAccount(
    { includeFullPrivacyAddress, privacyLevel },
    networkMode,
  );
  return dazAccount(generated, { name, networkMode, privacyLevel });
}

/** Another account got this name while the user was writing down the phrase. */
export class NameTakenError extends Error {
  override readonly name = "NameTakenError";
}

/** Can be called again for the same account, no matter how the last call ended. */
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
