/*
 * Gathers the account's status and history and lays them out as one list with the wallet header on
 * top. History rows are first merged with payments still in flight. From there they take two
 * paths: split and filtered for display, and unsplit for the sum of pending income in the header.
 * Data is refreshed when the user pulls the list and when the screen comes back into use.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useMemo, useRef, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { BOTTOM_TAB_CLEARANCE } from "@/base/config/constants";
import { isDOLVIdentifier } from "@/base/config/dolv";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { useConnectError } from "@/base/query/useApiState";
import { useIsInUse } from "@/ui/navigation/screenUse";
import type { UserAccount } from "@/user/accounts/account";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentStatus } from "../../accounts/currentStatus";
import { isZeroNetHistoryTx, type MainChainHistoryRow } from "../history/historyRow";
import { useWithInFlight } from "../history/inFlightRows";
import { MainChainHistoryList } from "../history/MainChainHistoryList";
import { pendingKelvIncomeSubunits, pendingNVTIncomeSubunits } from "../history/pendingIncome";
import { useSplitRows } from "../history/payoutSplit";
import { refetchBalance } from "../history/refetchBalance";
import { useMainChainHistory } from "../history/useMainChainHistory";
import { LegacyAccountWarning } from "./LegacyAccountWarning";
import { WalletHeader } from "./WalletHeader";

type Props = {
  account: UserAccount;
  /** Above the account's card. */
  headerSlot?: ReactNode;
  /** For swaps that are in progress or have just ended. */
  banners?: ReactNode;
};

/** An account's home on the main chain, with its assets and its history. */
export function AccountOverview({ account, headerSlot, banners }: Props) {
  const isInUse = useIsInUse();
  const isLegacy = useIsLegacy();
  const isOffline = useConnectError() !== undefined;
  // Both this query and the history receive isInUse, which ties their activity to the screen being
  // shown. Until a status arrives it is undefined, and the list doesn't count that as syncing,
  // since it tests for an explicit false.
  const { data: status, refetch: refetchStatus } = useCurrentStatus(isInUse);
  const { rows: history, pages, refreshFirstPage } = useMainChainHistory(isInUse);
  const rows = useWithInFlight(history);
  const cache = useQueryClient();

  const parts = useSplitRows(rows);
  // Filtering comes after splitting, so a part with no net effect is hidden without hiding the
  // other parts of its transaction.
  const shown = useMemo(() => parts.filter((row) => !isZeroNetHistoryTx(row)), [parts]);
  // Uses the rows from before the split, so pending income is counted per transaction and isn't
  // affected by what the list hides.
  const incoming = useIncoming(rows);

  // Each name is the first element of a query key, so it reaches all queries whose keys begin with
  // it, whatever parameters follow.
  const invalidate = useCallback(
    (names: readonly string[]) =>
      Promise.all(
        // When this screen is shown again, some queries are already refetching. Don't restart those.
        names.map((name) =>
          cache.invalidateQueries({ queryKey: [name] }, { cancelRefetch: false }),
        ),
      ),
    [cache],
  );

  const refresh = async () => {
    // Not awaited: the pull to refresh ends when the balance, the tokens and the configuration are
    // done, even if the history is still loading.
    void refreshFirstPage();
    await Promise.all([
      refetchBalance(refetchStatus),
      invalidate([QUERY_KEYS.REGISTER_ADDRESS, QUERY_KEYS.NVT_LIST, QUERY_KEYS.SWAP]),
      // Without the remote configuration, no tokens are shown.
      ensureCurrentServerConfig(),
    ]);
  };

  // A ref, because changing it must not cause another render.
  const wasShown = useRef(false);
  // The first time the screen is in use, this only sets the flag. Each later return refetches. The
  // effect also runs again when one of its callbacks changes, so both need a stable identity, or
  // the screen would refetch while it is simply being shown.
  useEffect(() => {
    if (!isInUse) return;
    if (wasShown.current) {
      void invalidate([QUERY_KEYS.USER_STATUS, QUERY_KEYS.NVT_LIST, QUERY_KEYS.SWAP]);
      void refreshFirstPage();
    }
    wasShown.current = true;
  }, [isInUse, invalidate, refreshFirstPage]);

  // The key on the legacy warning remounts it when the account changes, so that its state doesn't
  // carry over from one account to the next.
  return (
    <MainChainHistoryList
      rows={shown}
      pages={pages}
      onRefresh={refresh}
      isOffline={isOffline}
      isSyncing={status?.isFullySynced === false}
      contentStyle={styles.content}
      header={
        <View style={styles.header}>
          {isLegacy && <LegacyAccountWarning key={account.userID} />}
          {headerSlot}
          <WalletHeader account={account} status={status} incoming={incoming} banners={banners} />
        </View>
      }
    />
  );
}

function useIncoming(rows: readonly MainChainHistoryRow[]) {
  // The remote configuration decides which token is the dollar token.
  const config = useServerConfigStore((state) => state.serverConfig);
  // isDOLVIdentifier gets only the identifier, so config has to be a dependency: otherwise a
  // configuration that arrives after the rows wouldn't update the result.
  return useMemo(() => {
    // Without a configuration no row counts as the dollar token. KELV income doesn't depend on it
    // and is still summed.
    const ofDolv = config ? rows.filter(({ nvt }) => isDOLVIdentifier(nvt?.identifier)) : [];
    // Scale and symbol come from the first dollar token row that has one, possibly two different
    // rows. Both are undefined when there is no such row.
    return {
      kelv: pendingKelvIncomeSubunits(rows),
      dolv: pendingNVTIncomeSubunits(ofDolv),
      dolvUnitScale: ofDolv.find(({ nvt }) => nvt?.unitScale)?.nvt?.unitScale,
      dolvSymbol: ofDolv.find(({ nvt }) => nvt?.symbol)?.nvt?.symbol,
    };
  }, [rows, config]);
}

const styles = StyleSheet.create({
  header: { gap: 12, paddingTop: 8 },
  content: { paddingBottom: BOTTOM_TAB_CLEARANCE },
});
