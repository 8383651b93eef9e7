import { useNavigation } from "@react-navigation/native";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { useTranslation } from "@/i18n/useTranslation";
import { HeaderScanButton } from "@/ui/header/HeaderScanButton";
import { useTabHeader } from "@/ui/header/useTabHeader";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { UpgradeNotice } from "@/ui/notices/UpgradeNotice";
import { useIsInUse } from "@/ui/navigation/screenUse";
import { WhileFocused } from "@/ui/navigation/WhileFocused";
import type { UserAccount } from "@/user/accounts/account";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount, useVexaStore } from "@/user/layer2/useVexaStore";
import { useVexaCreation } from "../setup/useVexaCreation";
import { VexaSelectAccountModal } from "../setup/VexaSelectAccountModal";
import { VexaSetup } from "../setup/VexaSetup";
import { isVexaBalanceKnown, useSyncedVexaAccount } from "../useSyncedVexaAccount";
import { refetchAll } from "../vexaQueries";
import { VexaAccountOverview } from "./VexaAccountOverview";

/** The layer-2 chain's tab. Its content is remounted for each account. */
export function Vexa() {
  const account = useCurrentAccount();
  const isLegacy = useIsLegacy();
  useTabHeader({
    tabNavigation: useNavigation(),
    displayName: account?.name ?? "",
    accountModalName: MODAL_NAMES.SELECT_VEXA_ACCOUNT,
    source: "vexa",
    visible: account !== undefined,
    extraRightAction: SCAN_BUTTON,
  });
  const { t } = useTranslation("vexa");
  // Legacy accounts have no recovery phrase to derive the wallet's key from.
  return isLegacy ? (
    <UpgradeNotice title={t("legacyUnsupported.title")} message={t("legacyUnsupported.message")} />
  ) : (
    <Wallet key={account?.name} account={account} />
  );
}

const SCAN_BUTTON = <HeaderScanButton />;

function Wallet({ account }: { account: UserAccount | undefined }) {
  const isInUse = useIsInUse();
  const name = account?.name ?? "";
  const vexaAccount = useVexaAccount(name);
  const address = vexaAccount?.address ?? "";
  const accountQuery = useSyncedVexaAccount(name, address, isInUse);
  const { create, isBusy } = useVexaCreation(account);
  const isLoaded = useHasLoaded(useVexaStore);
  if (!isLoaded) return null;
  return (
    <>
      {vexaAccount ? (
        <VexaAccountOverview
          accountName={name}
          vexaAccount={vexaAccount}
          isBalanceKnown={isVexaBalanceKnown(vexaAccount, accountQuery)}
          onRefresh={() => refetchAll(accountQuery)}
        />
      ) : (
        <VexaSetup onCreateFromKelv={() => void create()} loading={isBusy} />
      )}
      <WhileFocused>
        <VexaSelectAccountModal />
      </WhileFocused>
    </>
  );
}
