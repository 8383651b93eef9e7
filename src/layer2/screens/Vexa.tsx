import { useIsFocused, useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { HeaderScanButton } from "@/ui/header/HeaderScanButton";
import { useTabHeader } from "@/ui/header/useTabHeader";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useGoHome } from "@/ui/parts/useGoHome";
import type { UserAccount } from "@/user/accounts/account";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { useVexaCreation } from "../setup/useVexaCreation";
import { VexaSelectAccountModal } from "../setup/VexaSelectAccountModal";
import { VexaSetup } from "../setup/VexaSetup";
import { useVexaReading } from "../useVexaReading";
import { readAgain } from "../vexaQueries";
import { VexaAccountOverview } from "./VexaAccountOverview";

/** The tab of the layer-2 chain; made anew for each account. */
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
  return isLegacy ? <LegacyNotice /> : <Wallet key={account?.name} account={account} />;
}

const SCAN_BUTTON = <HeaderScanButton />;

/** Older accounts have no recovery phrase that the wallet's key could come out of. */
function LegacyNotice() {
  const { t } = useTranslation("vexa");
  const confirm = useConfirm();
  const goHome = useGoHome();
  const tell = useEffectEvent(async () => {
    await confirm({
      title: t("legacyUnsupported.title"),
      message: t("legacyUnsupported.message"),
      confirmText: t("common:ok"),
      mustAnswer: true,
    });
    goHome("wallet");
  });
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) void tell();
  }, [isFocused]);
  return null;
}

function Wallet({ account }: { account: UserAccount | undefined }) {
  const isFocused = useIsFocused();
  const name = account?.name ?? "";
  const vexaAccount = useVexaAccount(name);
  const address = vexaAccount?.address ?? "";
  const reading = useVexaReading(name, address, isFocused);
  const { create, isBusy } = useVexaCreation(account);
  return (
    <>
      {vexaAccount ? (
        <VexaAccountOverview
          accountName={name}
          vexaAccount={vexaAccount}
          onRefresh={() => readAgain(reading)}
        />
      ) : (
        <VexaSetup onCreateFromKelv={() => void create()} loading={isBusy} />
      )}
      {isFocused && <VexaSelectAccountModal />}
    </>
  );
}
