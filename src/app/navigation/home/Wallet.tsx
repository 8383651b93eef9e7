import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent } from "react";
import { useAfterPaint } from "@/base/async/useAfterPaint";
import { SelectAccountModal } from "@/chain/accounts/switcher/SelectAccountModal";
import { AccountOverview } from "@/chain/wallet/screens/AccountOverview";
import { walletRoutes } from "@/chain/wallet/screens/routes";
import { sendRoutes } from "@/chain/wallet/screens/sendRoutes";
import { vexaTab } from "@/layer2/screens/routes";
import { SwapBannersSlot } from "@/swap/screens/SwapBannersSlot";
import { HeaderScanButton } from "@/ui/header/HeaderScanButton";
import { SupportChatButton } from "@/ui/header/SupportChatButton";
import { useTabHeader } from "@/ui/header/useTabHeader";
import { useIsInUse } from "@/ui/navigation/screenUse";
import { usePreloadScreens } from "@/ui/navigation/usePreloadScreens";
import { WhileFocused } from "@/ui/navigation/WhileFocused";
import type { UserAccount } from "@/user/accounts/account";
import { isUpgradeDue } from "@/user/accounts/needsUpgrade";
import { tradeRoutes } from "@/trade/screens/routes";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { LazyComponent } from "../../LazyComponent";
import { NorvaneBannerSlot } from "./NorvaneBannerSlot";
import { otherAssetsTab } from "./otherAssetsTab";

/** Gives the transition to this screen time to finish. */
const UPGRADE_DELAY_MS = 100;

const NEXT_SCREENS = [
  sendRoutes.send.component,
  walletRoutes.receive.component,
  walletRoutes.kelvDetail.component,
  walletRoutes.transactionDetail.component,
  tradeRoutes.trade.component,
  vexaTab,
  otherAssetsTab,
];

/** The main chain's tab. */
export function Wallet() {
  const isInUse = useIsInUse();
  const account = useCurrentAccount();
  useTabHeader({
    tabNavigation: useNavigation(),
    displayName: account?.name ?? "",
    source: "norvane",
    visible: account !== undefined,
    extraRightAction: HEADER_ACTIONS,
  });

  useUpgradePrompt(isInUse ? account : undefined);
  usePreloadScreens(NEXT_SCREENS);

  return (
    <>
      {account && (
        <AccountOverview
          key={account.shortAddress}
          account={account}
          headerSlot={<NorvaneBannerSlot />}
          banners={BANNERS}
        />
      )}
      <WhileFocused>
        <SelectAccountModal />
      </WhileFocused>
    </>
  );
}

/** Opens the upgrade each time the user returns to the tab with an account that needs it. */
function useUpgradePrompt(account: UserAccount | undefined): void {
  const navigation = useNavigation();
  const goThere = useEffectEvent(() => {
    if (navigation.isFocused()) navigation.navigate("accountUpgrade");
  });
  useEffect(() => {
    if (!isUpgradeDue(account)) return;
    const timer = setTimeout(() => goThere(), UPGRADE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [account]);
}

const loadRunningOrders = async () =>
  (await import("@/swap/thorchain/banners/RunningThorchainOrders")).RunningThorchainOrders;

/**
 * Finds running orders for the banners. It signs its requests to the relay, which takes a large library, so it loads
 * after the home screen shows.
 */
const RunningOrders = () => (
  <LazyComponent load={loadRunningOrders} mayStart={useAfterPaint(true)} />
);

const BANNERS = (
  <>
    <SwapBannersSlot />
    <RunningOrders />
  </>
);

const HEADER_ACTIONS = (
  <>
    <SupportChatButton />
    <HeaderScanButton />
  </>
);
