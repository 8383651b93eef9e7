// Upgrades an account from an older version to the address that can receive confidential tokens. Its record is replaced
// last, so a failed upgrade leaves the account as it was. Before that, its payment records are copied to the new
// address. Otherwise, a payment whose response was lost could be made again.
import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import type { TextKey } from "@/i18n/keys";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { copyPaymentStores } from "@/user/accounts/paymentStores";
import { useUserStore } from "@/user/accounts/useUserStore";
import { ImportDAZAccount, type GeneratedAccount } from "../../node/dazAccount";
import { upgradedAccount } from "./accountRecord";
import { activateAccount } from "./activateAccount";
import { board, register, saveSecrets } from "./activationSteps";

export type UpgradeStatus = "generating" | "onboarding" | "registering";

/** The account can't be upgraded, no matter how often the user tries. */
export class UpgradeBlockedError extends Error {
  override readonly name = "UpgradeBlockedError";
  constructor(readonly reason: TextKey) {
    super(reason);
  }
}

type UpgradeCallbacks = {
  onStatus: (status: UpgradeStatus) => void;
  /** Called with what the node generated from the recovery phrase. */
  onGenerated: (generated: GeneratedAccount) => void;
};

async function replaceRecord(account: DAZAccount): Promise<void> {
  const { accounts, setAccounts } = useUserStore.getState();
  const isThisOne = (one: { name: string; networkMode?: string }) =>
    one.name === account.name && accountNetworkMode(one) === accountNetworkMode(account);
  setAccounts(accounts.map((one) => (isThisOne(one) ? account : one)));
  try {
    await useUserStore.persist.flush();
  } catch (error) {
    setAccounts(accounts);
    throw error;
  }
}

export async function upgradeAccount(
  account: DAZAccount,
  { onStatus, onGenerated }: UpgradeCallbacks,
): Promise<void> {
  const { mnemonic } = account;
  if (!mnemonic?.length) throw new UpgradeBlockedError("wallet:accountUpgrade.noMnemonicFound");
  onStatus("generating");
  const privacyLevel = getDAZAccountPrivacyLevel(account);
  const generated = await ImportDAZAccount(
    { mnemonic, includeFullPrivacyAddress: false, privacyLevel },
    accountNetworkMode(account),
  );
  onGenerated(generated);
  if (generated.detectorRootKey !== account.detectorRootKey) {
    throw new UpgradeBlockedError("wallet:accountUpgrade.detectorRootKeyMismatch");
  }
  const store = async (upgraded: DAZAccount) => {
    const [from = "", to = ""] = [account.shortAddress, upgraded.shortAddress];
    await copyPaymentStores({ networkMode: accountNetworkMode(account), from, to });
    await replaceRecord(upgraded);
  };
  await activateAccount(
    upgradedAccount(account, generated),
    { board: board({ isBrandNewAccount: false }), register, saveSecrets, store },
    (step) => {
      if (step === "board") onStatus("onboarding");
      if (step === "register") onStatus("registering");
    },
  );
}
