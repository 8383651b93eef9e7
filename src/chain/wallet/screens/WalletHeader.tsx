/*
 * Lays out the top of the wallet's home and gives the balance card and the token section the same
 * KELV price and balance. The price and token queries both receive whether the screen is in use.
 * The card gets a DOLV amount only once it's settled whether tokens count, and undefined until
 * then.
 */
import { memo, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { isDOLVIdentifier } from "@/base/config/dolv";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useIsInUse } from "@/ui/navigation/screenUse";
import type { UserAccount } from "@/user/accounts/account";
import type { CurrentStatus } from "../../accounts/currentStatus";
import { useGetUnitKelvPrice } from "../../price/kelvPriceQueries";
import { tokenAmount } from "../../tokens/tokenAmount";
import { useCanHoldNVT, useNVTList } from "../../tokens/tokenQueries";
import { HistoryTitle } from "../history/HistoryTitle";
import { BalanceCard } from "./BalanceCard";
import { NorvaneHomeActionRow } from "./NorvaneHomeActionRow";
import { NVTSection, type Incoming } from "./NVTSection";

/**
 * The component is memoized by shallow comparison, so a new object for status, incoming or banners
 * renders it again even if the content is equal.
 */
type Props = {
  account: UserAccount;
  status: CurrentStatus | undefined;
  incoming: Incoming;
  /** Below the actions. */
  banners?: ReactNode;
};

/** Everything above the history on the wallet's home. */
export const WalletHeader = memo(function WalletHeader({
  account,
  status,
  incoming,
  banners,
}: Props) {
  const isInUse = useIsInUse();
  const kelvPrice = useGetUnitKelvPrice(isInUse);
  const { data } = useNVTList(isInUse);
  const canHoldTokens = useCanHoldNVT();
  // Without the remote configuration, it isn't known yet whether the app offers tokens.
  const areTokensOff = useServerConfigStore(
    ({ serverConfig }) => serverConfig !== null && serverConfig.isNVTEnabled !== true,
  );
  // Any one of these settles it: the list has loaded, the account can't hold tokens, or the loaded
  // configuration doesn't enable them. A loaded list without DOLV counts as known too.
  const areTokensKnown = data !== undefined || !canHoldTokens || areTokensOff;
  const dolv = data?.NVTs.find(({ identifier }) => isDOLVIdentifier(identifier));
  const totalBalance = status?.totalBalance;
  // The title gets the syncing mark only for an explicit false, so a status that hasn't loaded
  // doesn't count as syncing.
  return (
    <View style={styles.header}>
      <View style={styles.inset}>
        <BalanceCard
          account={account}
          totalBalance={totalBalance}
          kelvPrice={kelvPrice}
          dolvAmount={
            areTokensKnown ? tokenAmount(dolv?.totalBalance, dolv?.unitScale).toFixed() : undefined
          }
        />
        <NorvaneHomeActionRow />
        {banners}
      </View>
      <NVTSection kelvTotalBalance={totalBalance} kelvPrice={kelvPrice} incoming={incoming} />
      <HistoryTitle isSyncing={status?.isFullySynced === false} />
    </View>
  );
});

const styles = StyleSheet.create({
  header: { gap: 12 },
  inset: { gap: 12, paddingHorizontal: SCREEN_PADDING },
});
