import { act, screen, waitFor } from "@testing-library/react";
import { useEffect } from "react";
import { Text } from "react-native";
import { createStore, useStore } from "zustand";
import { useAirdropStore } from "@/otherassets/store/useAirdropStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { openScreens } from "../../../tools/test/openScreens";
import { press } from "../../../tools/test/paymentScreens";
import { waitUntil } from "../../../tools/test/waitUntil";
import type { TradeAsset } from "../tradeAsset";
import { TradeScreen } from "./TradeScreen";

const net = localNetwork();
const kelv = { id: "KELV", symbol: "KELV", decimals: 7, buyOptions: [] };
const ASSETS: TradeAsset[] = [
  { kind: "swap", id: "ab", symbol: "TOVI", decimals: 2, supportedDirections: [] },
  { kind: "buy", id: "KELV", symbol: "KELV", asset: kelv },
];

type Props = Parameters<typeof TradeScreen>[0];

function openTrade(props: Partial<Props> = {}) {
  const trade = { assets: ASSETS, isLoading: false, isError: false, refetch: jest.fn() };
  const loading = createStore(() => false);
  const Screen = () => (
    <TradeScreen
      trade={{ ...trade, isLoading: useStore(loading) }}
      availability="available"
      paymentCurrencies={undefined}
      SwapForm={({ asset }) => <Text>{`Swap ${asset.symbol}`}</Text>}
      BuyForm={({ asset }) => <Text>{`Buy ${asset.symbol}`}</Text>}
      onOrders={() => undefined}
      {...props}
    />
  );
  const shown = openScreens({ trade: Screen });
  return { ...shown, load: (isLoading: boolean) => act(() => loading.setState(isLoading, true)) };
}
const tab = async (name: string) => (await screen.findByRole("tab", { name })).click();

test("each asset has its own form, and purchases still work while swaps are under maintenance", async () => {
  const { unmount } = openTrade();
  await screen.findByText("Swap TOVI");
  await tab("KELV");
  await screen.findByText("Buy KELV");
  unmount();
  openTrade({ availability: "maintenance" });
  await screen.findByText("Under Maintenance");
  await tab("KELV");
  expect(await screen.findByText("Buy KELV")).toBeTruthy();
});

test.each([
  [{ initialAssetId: "KELV", initialPair: { chain: "bsc", token: "usdt" } }, "Buy KELV"],
  [{ initialAssetId: "gone" }, "Swap TOVI"],
])("the right form opens for %j", async (params, form) => {
  openTrade(params);
  expect(await screen.findByText(form)).toBeTruthy();
});

test("an open form stays open while the assets reload", async () => {
  const opened = jest.fn();
  const SwapForm = () => {
    useEffect(opened, []);
    return <Text>Swap</Text>;
  };
  const { load } = openTrade({ SwapForm });
  await screen.findByText("Swap");
  load(true);
  load(false);
  await screen.findByText("Swap");
  expect(opened).toHaveBeenCalledTimes(1);
});

test("the reward for a large swap is shown until the user closes it, even after the screen is reopened", async () => {
  await loadMainNetConfig();
  const account = await createTestAccount();
  makeCurrent(account);
  net.swapRelay.change({ pause: 20 });
  net.airdrops.change({ pause: 20 });
  const wallet = `0x${"a1".repeat(20)}`;
  const { id, deposit, amountIn } = await net.swapRelay.create({
    wallet,
    account: account.shortAddress,
    amount: "60",
  });
  await net.evmNodes.pay({ to: deposit, amount: amountIn, token: "USDT" });
  await waitUntil(() => net.swapRelay.orders().at(-1)?.status === "completed");
  useOtherAssetsStore.getState().addActiveSwapId("Ada", "MAIN_NET", id);
  const first = openTrade();
  await screen.findByText(/^You received/);
  expect(net.airdrops.rewards()).toMatchObject([{ status: "success", asset: "KELV" }]);
  first.unmount();
  const second = openTrade();
  await press("Close");
  await waitFor(() => expect(screen.queryByText(/^You received/)).toBeNull());
  expect(useAirdropStore.getState().pendingSwapIdsByAccount).toEqual({});
  second.unmount();
  openTrade();
  await screen.findByText("Swap TOVI");
  expect(screen.queryByText(/^You received/)).toBeNull();
});
