import { storage } from "@/base/storage/storage";
import type { AccountEvent } from "@/user/accounts/accountListeners";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import type * as StoreModule from "@/user/otherAssets/useOtherAssetsStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import { otherAssetsListener } from "./otherAssetsListener";
import type * as AirdropModule from "./useAirdropStore";
import type * as FavouriteModule from "./useOtherAssetsFavouriteStore";
import { useOtherAssetsFavouriteStore } from "./useOtherAssetsFavouriteStore";
import { useOtherAssetsLocalTxStore, type OtherAssetsLocalTx } from "./useOtherAssetsLocalTxStore";
import { mergeRows } from "./useOtherAssetsTransactionStore";

const store = () => useOtherAssetsStore.getState();

const wallets = (networkMode = "MAIN_NET"): OtherAssetsAccount => ({
  type: 0,
  networkMode,
  networks: { tron: { network: "tron", address: "T1", assets: {} } },
});

/** What a store loads from data that an older version has saved. */
async function reopened<M extends object, S extends keyof M>(file: string, name: S, text: object) {
  let opened: M | undefined;
  const { persist } = (require(file) as M)[name] as typeof useOtherAssetsStore;
  await storage.setItem(persist.name, JSON.stringify(text));
  jest.isolateModules(() => (opened = require(file) as M));
  const again = opened![name] as typeof useOtherAssetsStore;
  await again.persist.whenLoaded();
  return again.getState() as unknown;
}

beforeEach(async () => {
  await useOtherAssetsStore.persist.whenLoaded();
  useOtherAssetsStore.setState(useOtherAssetsStore.getInitialState());
});

test("swaps saved by the first version are assigned to their account's network mode", async () => {
  const state = await reopened<typeof StoreModule, "useOtherAssetsStore">(
    "@/user/otherAssets/useOtherAssetsStore",
    "useOtherAssetsStore",
    {
      version: 0,
      state: {
        accounts: { Ada: wallets(), Bo: wallets("TEST_NET_2"), Cy: wallets("Home"), Bad: null },
        activeSwapIdByAccount: { Ada: "swap-1", Bo: "" },
        gaslessPollOnlySwapIdsByAccount: { Bo: ["swap-2"], Cy: ["swap-3"] },
        lastCompletedSwapIdByAccount: { Ada: "swap-4" },
        swapMetadataBySwapId: {
          "swap-1": { nvtSymbol: "TOVI" },
          "swap-2": { nvtSymbol: "TOVI", accountName: "Bo", networkMode: "TEST_NET_2" },
          "swap-3": { nvtSymbol: "TOVI" },
        },
      },
    },
  );
  expect(state).toMatchObject({
    activeSwapIdsByAccount: { Ada: { MAIN_NET: ["swap-1"] } },
    gaslessPollOnlySwapIdsByAccount: { Bo: { TEST_NET_2: ["swap-2"] } },
    lastCompletedSwapIdByAccount: { Ada: { MAIN_NET: "swap-4" } },
    swapMetadataBySwapId: {
      "swap-1": { nvtSymbol: "TOVI", accountName: "Ada", networkMode: "MAIN_NET" },
      "swap-3": { nvtSymbol: "TOVI" },
    },
    stepDurationsBySwapId: {},
  });
  const { accounts, gaslessPollOnlySwapIdsByAccount } = state as ReturnType<typeof store>;
  expect(Object.keys(accounts)).toEqual(["Ada", "Bo", "Cy"]);
  expect(Object.keys(gaslessPollOnlySwapIdsByAccount)).toEqual(["Bo"]);
});

test("an update adds new assets to the favorites, and drops pending airdrops without a network mode", async () => {
  const favourites = await reopened<typeof FavouriteModule, "useOtherAssetsFavouriteStore">(
    "./useOtherAssetsFavouriteStore",
    "useOtherAssetsFavouriteStore",
    { version: 1, state: { favourites: { Ada: ["eth", "btc"], Bo: [] } } },
  );
  expect(favourites).toMatchObject({ favourites: { Ada: ["eth", "btc", "zec"], Bo: [] } });
  const airdrops = await reopened<typeof AirdropModule, "useAirdropStore">(
    "./useAirdropStore",
    "useAirdropStore",
    { version: 1, state: { pendingSwapIdsByAccount: { Ada: ["a"] }, shownNotificationIds: ["n"] } },
  );
  expect(airdrops).toMatchObject({ pendingSwapIdsByAccount: {}, shownNotificationIds: ["n"] });
});

test("up to five active swaps are kept, and one that the relay doesn't know is removed without a trace", () => {
  for (const id of ["1", "2", "3", "3", "4", "5", "6"])
    store().addActiveSwapId("Ada", "MAIN_NET", id);
  expect(store().activeSwapIdsByAccount).toEqual({ Ada: { MAIN_NET: ["2", "3", "4", "5", "6"] } });

  store().addActiveSwapId("constructor", "toString", "6");
  store().setGaslessSwapPollOnly("Ada", "MAIN_NET", "6", true);
  store().setLastCompletedSwapId("Ada", "MAIN_NET", "6");
  store().setSwapMetadata("6", { nvtIdentifier: "", nvtSymbol: "" });
  store().setSwapStepDurations("6", { 0: 100 });
  store().forgetUnknownSwap("6");
  expect(store()).toMatchObject({
    activeSwapIdsByAccount: { Ada: { MAIN_NET: ["2", "3", "4", "5"] } },
    gaslessPollOnlySwapIdsByAccount: {},
    lastCompletedSwapIdByAccount: {},
    swapMetadataBySwapId: {},
    stepDurationsBySwapId: {},
  });
  expect(JSON.stringify(store())).not.toContain('"6"');
});

test("listeners aren't notified of changes that have no effect", () => {
  store().upsertAccount("Ada", wallets());
  store().addActiveSwapId("Ada", "MAIN_NET", "1");
  store().setSwapStepDurations("1", { 0: 100 });
  const heard = jest.fn();
  const stop = useOtherAssetsStore.subscribe(heard);
  store().addActiveSwapId("Ada", "MAIN_NET", "1");
  store().removeActiveSwapId("Ada", "MAIN_NET", "2");
  store().setLastCompletedSwapId("Ada", "MAIN_NET");
  store().setSwapStepDurations("1", { 0: 100 });
  store().removeAccount("constructor");
  store().renameAccount("Ada", "Ada");
  store().upsertAssetBalance("Ada", "bitcoin", "btc", "5");
  stop();
  expect(heard).not.toHaveBeenCalled();
  store().upsertAssetBalance("Ada", "tron", "usdt-trc20", "1500000");
  expect(store().accounts.Ada?.networks.tron?.assets).toEqual({
    "usdt-trc20": { balance: "1500000", decimals: 6, standard: "trc20", symbol: "USDT" },
  });
});

test("renaming or deleting an account doesn't affect an account with the same name on another network", () => {
  const followed = (nameShared: boolean) =>
    ({ account: { name: "Ada" }, networkMode: "MAIN_NET", nameShared }) as AccountEvent;
  store().upsertAccount("Ada", wallets());
  store().addActiveSwapId("Ada", "MAIN_NET", "1");
  store().addActiveSwapId("Ada", "TEST_NET_2", "2");
  useOtherAssetsFavouriteStore.getState().addFavourite("Ada", "btc");

  otherAssetsListener.onRename?.({ ...followed(true), newName: "Eve" });
  expect(Object.keys(store().accounts)).toEqual(["Eve"]);
  expect(store().activeSwapIdsByAccount).toEqual({
    Ada: { TEST_NET_2: ["2"] },
    Eve: { MAIN_NET: ["1"] },
  });
  expect(useOtherAssetsFavouriteStore.getState().getFavourites("Ada")).toEqual(["btc"]);

  store().upsertAccount("Ada", wallets("TEST_NET_2"));
  void otherAssetsListener.onDelete?.({ ...followed(true), secretsShared: false });
  expect(Object.keys(store().accounts)).toEqual(["Eve", "Ada"]);
  void otherAssetsListener.onDelete?.({ ...followed(false), secretsShared: false });
  expect(Object.keys(store().accounts)).toEqual(["Eve"]);
  expect(useOtherAssetsFavouriteStore.getState().favourites).toEqual({});
});

test("sent transfers are recorded once per hash, newest first, and old ones are dropped", () => {
  const { addLocalTx, setLocalTxStatus, removeLocalTxs } = useOtherAssetsLocalTxStore.getState();
  const sent = (txHash: string, age = 0) =>
    ({ txHash, timestamp: Date.now() - age }) as OtherAssetsLocalTx;
  addLocalTx("Ada", sent("0xold", 604_800_001));
  addLocalTx("Ada", sent("0xa"));
  addLocalTx("Ada", sent("0xb"));
  setLocalTxStatus("Ada", "0xA", "confirmed");
  const records = () =>
    useOtherAssetsLocalTxStore.getState().records.Ada?.map((tx) => [tx.txHash, tx.status]);
  expect(records()).toEqual([
    ["0xb", "pending"],
    ["0xa", "confirmed"],
  ]);
  addLocalTx("Ada", sent("0xA"));
  removeLocalTxs("Ada", ["0xB"]);
  expect(records()).toEqual([["0xA", "pending"]]);
});

test("history rows are sorted newest first, and a reloaded row replaces the old one", () => {
  const row = (uniqueId: string, blockNum: string, blockTimestamp?: string) =>
    ({ uniqueId, blockNum, blockTimestamp }) as OtherAssetsHistoryRow;
  const kept = [row("a", "0xa"), row("pending", "", "2026-01-03T00:00:00Z")];
  const added = [row("b", "11", "2026-01-02T00:00:00Z"), row("a", "0xc")];
  expect(mergeRows(kept, added)).toEqual([kept[1], added[1], added[0]]);
});
