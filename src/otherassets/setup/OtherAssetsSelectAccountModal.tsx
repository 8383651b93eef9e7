import { useShallow } from "zustand/react/shallow";
import { entryOf } from "@/base/collections/entriesByName";
import { useTranslation } from "@/i18n/useTranslation";
import { PickAccountSheet } from "@/ui/accounts/PickAccountSheet";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { accountNetworkMode, isDAZAccount, type UserAccount } from "@/user/accounts/account";
import { useCurrentAccount, useUserStore } from "@/user/accounts/useUserStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { belongsToOtherNetworkMode } from "../derived/walletOwner";

/** Legacy accounts have no recovery phrase that works on other chains. */
const hasPhrase = (account: UserAccount) => isDAZAccount(account) && account.mnemonic !== undefined;

/** The first address that exists. Ethereum and BNB Smart Chain share theirs. */
const addressOf = ({ networks }: OtherAssetsAccount): string =>
  networks.ethereum?.address ||
  networks["bnb-smart-chain"]?.address ||
  networks.tron?.address ||
  "";

export function OtherAssetsSelectAccountModal() {
  const { t } = useTranslation("otherAssets");
  const wallets = useOtherAssetsStore((state) => state.accounts);
  const accounts = useUserStore(
    useShallow((state) =>
      state.accounts.filter(
        (account) => account.networkMode === state.currentAccountNetworkMode && hasPhrase(account),
      ),
    ),
  );
  const rowOf = (account: UserAccount) => {
    const { name } = account;
    const entry = entryOf(wallets, name);
    const wallet = belongsToOtherNetworkMode(entry, accountNetworkMode(account))
      ? undefined
      : entry;
    return {
      name,
      address: wallet && addressOf(wallet),
      note: wallet ? undefined : t("notCreated"),
    };
  };
  return (
    <PickAccountSheet
      modalName={MODAL_NAMES.SELECT_OTHER_ASSETS_ACCOUNT}
      title={t("selectAccount")}
      kind={t("title")}
      rows={accounts.map(rowOf)}
      nameInUse={useCurrentAccount()?.name}
      onChoose={useUserStore.getState().setCurrentAccount}
    />
  );
}
