// The transaction history on the home screen and on an asset's page. It shows a growing part of the cached rows, loads
// older pages as needed, and loads new transfers when the screen is opened.
import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { afterPaint } from "@/base/async/afterPaint";
import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { isConfigMissing, useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { HistoryPages } from "@/ui/history/HistoryList";
import { useIsInUse } from "@/ui/navigation/screenUse";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { resolveOtherAssetsHistoryAsset } from "../assets/historyMatch";
import type { PriceTable } from "../assets/homeAssets";
import { isSmallValueTransfer } from "../assets/smallAmounts";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import {
  type OtherAssetsAccountHistory,
  useOtherAssetsTransactionStore,
} from "../store/useOtherAssetsTransactionStore";
import { PAGE_SIZE } from "./cachedHistory";
import type { HistoryTarget } from "./historyAdapter";
import { type HistoryOwner, historyTargetsOf } from "./historyTargets";
import { loadLatestHistory, loadOlderHistory } from "./loadHistory";
import { useOtherAssetsHistoryWithLocal } from "./localRows";
import { newestTimeFirst } from "./newestTimeFirst";

/** If there are fewer rows than this, older ones are loaded automatically. */
const MIN_ROWS = 10;

type Options = HistoryOwner & {
  /** Undefined for all assets. */
  assetId?: OtherAssetsAssetId;
  prices: PriceTable;
};

export type HistoryFeed = {
  /** The filtered rows shown so far. */
  shown: readonly OtherAssetsHistoryRow[];
  /** There are rows, but the filter hides them all. */
  isAllHidden: boolean;
  pages: HistoryPages;
  /** Loads new transfers. Resolves to false if a chain couldn't be read. */
  refresh: () => Promise<boolean>;
};

/** The state of loading older pages. */
const INITIAL_OLDER_STATE = { isLoading: false, hasFailed: false, stuckAt: "" };

const NO_ROWS: readonly OtherAssetsHistoryRow[] = [];

/** Changes whenever loading an older page has made progress. */
const progressKeyOf = (
  history: OtherAssetsAccountHistory | undefined,
  targets: readonly HistoryTarget[],
): string =>
  JSON.stringify(
    targets.map(({ cursorKey: key }) => [
      history?.hasMoreOlder?.[key],
      history?.tronFingerprint?.[key],
      history?.oldestRawTimestamp?.[key],
      history?.oldestBlock?.[key],
      history?.oldestSignature?.[key],
      history?.evmPageKey?.[key],
    ]),
  );

/** The screen must have a `key` of account and network, so that one account's history is never shown for another. */
export function useHistoryFeed({
  accountName,
  networkMode,
  assetId,
  prices,
}: Options): HistoryFeed {
  const isInUse = useIsInUse();
  const config = useServerConfigStore((state) => state.serverConfig);
  const hasNoConfig = useServerConfigStore(isConfigMissing);
  const account = useOtherAssetsAccount(accountName);
  const history = useOtherAssetsTransactionStore((state) => entryOf(state.accounts, accountName));
  const section = config?.otherAssets;

  const targets = useMemo(
    () => (account && section ? historyTargetsOf({ accountName, networkMode }, assetId) : []),
    [accountName, networkMode, assetId, account, section],
  );
  const rows = useRows({ accountName, networkMode, assetId, history });

  const hidesSmall = useUIPreferencesStore((state) => state.otherAssetsHideSmallTransfers);
  const filtered = useMemo(() => {
    const isSmall = (row: OtherAssetsHistoryRow) =>
      isSmallValueTransfer(row, row.asset && prices[row.asset]);
    return hidesSmall ? rows.filter((row) => !isSmall(row)) : rows;
  }, [rows, hidesSmall, prices]);

  const [window, setWindow] = useState({ size: PAGE_SIZE, hidesSmall });
  if (window.hidesSmall !== hidesSmall) setWindow({ size: PAGE_SIZE, hidesSmall });
  const shown = useMemo(() => {
    const within = filtered.slice(0, window.size);
    const isTimeless = (row: OtherAssetsHistoryRow) => !row.blockTimestamp;
    // Rows without a time are most likely new.
    return within.some(isTimeless)
      ? [...within.filter(isTimeless), ...within.filter((row) => !isTimeless(row))]
      : within;
  }, [filtered, window.size]);

  // New transfers
  const [older, setOlder] = useState(INITIAL_OLDER_STATE);
  const refresh = useCallback(async () => {
    const isComplete = await loadLatestHistory(
      historyTargetsOf({ accountName, networkMode }, assetId),
    );
    // The chains respond again, so older pages are worth another attempt.
    if (isComplete) {
      setOlder((state) => (state.hasFailed && !state.isLoading ? INITIAL_OLDER_STATE : state));
    }
    return isComplete;
  }, [accountName, networkMode, assetId]);
  const stateOf = ({ cursorKey }: HistoryTarget) => history?.newestPage?.[cursorKey];
  const hasWallets = Object.keys(account?.networks ?? {}).length > 0;
  const hasAnswer = hasWallets && !!config && targets.every((one) => stateOf(one) === "answered");
  const addresses = targets.map(({ address }) => address).join();
  const refreshOnFocus = useEffectEvent(() => {
    void ensureCurrentServerConfig();
    // An asset's page is opened often and refreshes itself while it's open, so it needs no refresh here if it was
    // loaded before.
    if (addresses !== "" && !(assetId && hasAnswer)) void refresh();
  });
  useEffect(() => {
    // Lets the known rows render first, since loading the chains' large libraries would delay them.
    return isInUse ? afterPaint(() => refreshOnFocus()) : undefined;
  }, [isInUse, section, addresses, refresh]);

  // Older transfers
  const isLoadingOlder = useRef(false);
  const hasOlder = targets.some(({ cursorKey }) => history?.hasMoreOlder?.[cursorKey]);
  const progressKey = progressKeyOf(history, targets);
  const widen = () => setWindow((now) => ({ ...now, size: now.size + PAGE_SIZE }));
  const fetchNextPage = async () => {
    if (isLoadingOlder.current) return;
    if (window.size < filtered.length) {
      widen();
      return;
    }
    if (!hasOlder) return;
    isLoadingOlder.current = true;
    setOlder((state) => ({ ...state, isLoading: true }));
    const isComplete = await loadOlderHistory(targets);
    isLoadingOlder.current = false;
    const { accounts } = useOtherAssetsTransactionStore.getState();
    const isStuck = progressKeyOf(entryOf(accounts, accountName), targets) === progressKey;
    setOlder({ isLoading: false, hasFailed: !isComplete, stuckAt: isStuck ? progressKey : "" });
    widen();
  };

  const isStuck = older.stuckAt === progressKey;
  const isWanted =
    isInUse && filtered.length < MIN_ROWS && hasOlder && !older.isLoading && !isStuck;
  const fetchByItself = useEffectEvent(() => void fetchNextPage());
  useEffect(() => {
    return isWanted ? afterPaint(() => fetchByItself()) : undefined;
  }, [isWanted, progressKey]);

  // The history counts as failed only once every chain has been tried, since the last one may bring the first rows.
  const isUnread = !hasAnswer && targets.length > 0 && targets.every(stateOf);
  return {
    shown,
    isAllHidden: rows.length > 0 && filtered.length === 0,
    pages: {
      hasAnswer: rows.length > 0 || (hasAnswer && !(isStuck && older.hasFailed)),
      hasFailed: hasNoConfig || isUnread || older.hasFailed,
      // If there are rows, the user can retry by scrolling.
      hasNextPage:
        window.size < filtered.length || (hasOlder && !(isStuck && filtered.length === 0)),
      isFetchingNextPage: older.isLoading,
      fetchNextPage,
    },
    refresh,
  };
}

type RowsOf = Omit<Options, "prices"> & { history: OtherAssetsAccountHistory | undefined };

/** The known rows, newest first, each with its asset. */
function useRows({ accountName, networkMode, assetId, history }: RowsOf) {
  const section = useServerConfigStore((state) => state.serverConfig?.otherAssets);
  const transactions = history?.transactions;
  const cached = useMemo(
    () => (transactions ? Object.values(transactions).flat() : NO_ROWS),
    [transactions],
  );
  const merged = useOtherAssetsHistoryWithLocal(accountName, networkMode, cached);
  return useMemo(() => {
    const named = merged.flatMap((row) => {
      const asset = resolveOtherAssetsHistoryAsset(row, networkMode, section);
      if (!asset || (assetId && asset !== assetId)) return [];
      return [asset === row.asset ? row : { ...row, asset }];
    });
    return newestTimeFirst(named);
  }, [merged, networkMode, section, assetId]);
}
