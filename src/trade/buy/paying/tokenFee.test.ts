import { TronWeb } from "tronweb";
import { queryClient } from "@/base/query/queryClient";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { friend, sender } from "../../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { chooseNetworkFee } from "./tokenFee";

const net = localNetwork();
const tronAddress = (key: string) => TronWeb.address.fromPrivateKey(key.repeat(32)) as string;
const [onTron, friendOnTron] = [tronAddress("11"), tronAddress("22")];

const stored = (symbol: string, decimals: number) => ({
  symbol,
  decimals,
  balance: "0",
  standard: symbol === "USDT" ? ("erc20" as const) : ("" as const),
});
const wallet = (network: OtherAssetsNetwork, address: string, assets: object) => ({
  [network]: { network, address, assets: { ...assets } },
});

beforeEach(async () => {
  for (const level of ["warn", "error"] as const) jest.spyOn(console, level).mockReturnValue();
  queryClient.clear();
  net.tron.change({ welcomeCoins: false });
  net.evmNodes.change({ welcomeCoins: false });
  await loadMainNetConfig();
  makeCurrent(await createTestAccount());
  const networks = {
    ...wallet("ethereum", sender, { eth: stored("ETH", 18), "usdt-erc20": stored("USDT", 6) }),
    ...wallet("tron", onTron, { trx: stored("TRX", 6), "usdt-trc20": stored("USDT", 6) }),
  };
  useOtherAssetsStore.setState({ accounts: { Ada: { type: 0, networks } } });
  await net.evmNodes.pay({ to: sender, amount: "90000000", token: "USDT" });
  await net.tron.pay({ to: onTron, amount: "90000000", token: "USDT" });
});
afterEach(() => jest.restoreAllMocks());

const choose = (network: "ethereum" | "tron", inToken?: boolean) =>
  chooseNetworkFee(
    {
      networkMode: "MAIN_NET",
      accountName: "Ada",
      network,
      symbol: "USDT",
      from: network === "tron" ? onTron : sender,
      to: network === "tron" ? friendOnTron : friend,
      amount: 10_000_000n,
    },
    inToken,
  );

test("the token pays the network fee if the current coin balance is too low, or if the user wants it to", async () => {
  expect(await choose("ethereum")).toMatchObject({
    useGasless: true,
    transferGaslessPath: "first",
  });
  expect(await choose("tron")).toEqual({ useGasless: true });
  await net.evmNodes.pay({ to: sender, amount: String(10n ** 18n) });
  await net.tron.pay({ to: onTron, amount: "500000000" });
  expect([await choose("ethereum"), await choose("tron")]).toEqual([{}, {}]);
  expect(await choose("tron", true)).toEqual({ useGasless: true });
});

test("users without TRX don't pay in the token if their energy covers the transfer", async () => {
  const resources = { freeNetLimit: 600, EnergyLimit: 200_000 };
  net.next({ path: "/wallet/getaccountresource", body: resources, times: 9 });
  expect(await choose("tron")).toEqual({});
});

test("while the relay is unavailable, the network fee can be paid in the coin, but not in the token", async () => {
  net.next({ path: "/eligibility", status: 503, times: 9 });
  expect(await choose("ethereum")).toEqual({ problem: "eligibilityUnavailable" });
  expect(await choose("ethereum", false)).toEqual({});
});
