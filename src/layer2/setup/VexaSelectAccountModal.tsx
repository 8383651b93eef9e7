import { entryOf } from "@/base/collections/entriesByName";
import { useTranslation } from "@/i18n/useTranslation";
import { PickAccountSheet } from "@/ui/accounts/PickAccountSheet";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import {
  useCurrentAccount,
  useCurrentAccountNetworkMode,
  useUserStore,
} from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";

/**
 * Lists the accounts on this network that have a layer-2 wallet. Selecting one switches the whole app to that account.
 */
export function VexaSelectAccountModal() {
  const { t } = useTranslation("vexa");
  const networkMode = useCurrentAccountNetworkMode();
  const accounts = useUserStore((state) => state.accounts);
  const wallets = useVexaStore((state) => state.accounts);
  const rows = accounts
    .filter((account) => account.networkMode === networkMode)
    .map(({ name }) => ({ name, address: entryOf(wallets, name)?.address }))
    .filter(({ address }) => !!address);
  return (
    <PickAccountSheet
      modalName={MODAL_NAMES.SELECT_VEXA_ACCOUNT}
      title={t("selectAccount")}
      kind={t("title")}
      rows={rows}
      nameInUse={useCurrentAccount()?.name}
      onChoose={useUserStore.getState().setCurrentAccount}
      emptyText={t("noVexaAccounts")}
    />
  );
}
