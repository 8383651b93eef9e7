/*
 * Checks how payments, history rows and configured contracts are matched to assets. The cases
 * share one configuration in which Ethereum has a USDT contract for mainnet and another for
 * Sepolia, while Tron has one for Nile alone. Many cases differ from a matching one in a single
 * detail, such as letter case, network mode or a missing contract, to pin down which detail
 * decides.
 */
import type { ServerConfig } from "@/base/config/serverConfig";
import { getOtherAssetsDisplayDecimals } from "./assetsOfNetwork";
import {
  matchesOtherAssetsHistory,
  resolveOtherAssetsHistoryAsset,
  tronRefreshFromTimestamp,
} from "./historyMatch";
import { getOtherAssetsMatch, hasEnoughOtherAssetsBalance } from "./paymentMatch";
import { getContractAddressByAssetId, hasTokenContractAddress } from "./tokenContracts";

/**
 * 40 hex digits in mixed case, so that the tests below can change the case and still expect the
 * same contract.
 */
const USDT = `0x${"aB".repeat(20)}`;
const config: ServerConfig = {
  chainId: { MAIN_NET: { ethereum: 1, tron: 9, "bnb-smart-chain": 97 } },
  otherAssets: {
    ethMainnetUsdtAddress: USDT,
    ethSepoliaUsdtAddress: "0x1",
    tronNileUsdtAddress: "T",
  },
};

// Chain IDs 9 and 1 are configured as Tron and Ethereum. "usdt" therefore fails on its letter case
// alone, and TRX on chain 1 because it isn't an asset of Ethereum.
test.each([
  [9, "USDT", { asset: "usdt-trc20", network: "tron" }],
  [9, "usdt", undefined],
  [1, "ETH", { asset: "eth", network: "ethereum" }],
  [1, "TRX", undefined],
  // 97 is the testnet's ID. On mainnet, it isn't accepted even if it's configured.
  [97, "BNB", undefined],
  [0, "TRX", undefined],
  [1.5, "ETH", undefined],
])("a payment currency with chain ID %p and symbol %s matches %p", (chainId, symbol, match) => {
  expect(getOtherAssetsMatch(chainId, symbol, "MAIN_NET", config)).toEqual(match);
});

// Amounts are in base units: 1000 covers exactly 1000 but not 1001. A balance with a fraction,
// such as 1.5, isn't a valid number of base units and covers nothing.
test.each([
  ["1000", "1000", true],
  ["1000", "1001", false],
  ["1.5", "1", false],
  ["1000", "", false],
])("a balance of %s covers %p: %p", (balance, amount, isEnough) => {
  const eth = { balance, decimals: 18, standard: "", symbol: "ETH" } as const;
  const wallet = { network: "ethereum", address: "0x", assets: { eth } } as const;
  const covers = (networkMode?: string) =>
    hasEnoughOtherAssetsBalance(
      { type: 0, networkMode, networks: { ethereum: wallet } },
      ...([1, "ETH", amount, "MAIN_NET", config] as const),
    );
  // An account that states no network mode is accepted for a mainnet payment. One that states
  // another mode is refused, however high its balance.
  expect([covers(), covers("MAIN_NET"), covers("TEST_NET_2")]).toEqual([isEnough, isEnough, false]);
});

// A real contract outranks the row's asset name, so the unknown "0x5" gives no asset even though
// the row says "usdt-erc20". "0x000" counts as no contract, and since "trx" isn't a token of
// Ethereum, that row falls back to the native coin.
test.each([
  [{ network: "TRON" }, "trx"],
  [{ network: "ethereum", contractAddress: USDT.toUpperCase().replace("0X", "0x") }, "usdt-erc20"],
  [{ network: "ethereum", contractAddress: "0x5", asset: "usdt-erc20" }, undefined],
  [{ network: "ethereum", asset: "usdc-erc20" }, "usdc-erc20"],
  [{ network: "ethereum", asset: "trx", contractAddress: "0x000" }, "eth"],
  [{ network: "kelv" }, undefined],
])("the history row %p belongs to the asset %p", (row, asset) => {
  expect(resolveOtherAssetsHistoryAsset(row, "MAIN_NET", config.otherAssets)).toBe(asset);
});

test("a coin's history leaves out token transfers, and a token's history shows only its own", () => {
  const row = (contractAddress?: string, asset?: string) => ({
    network: "ethereum",
    contractAddress,
    asset,
  });
  const eth = { assetId: "eth", network: "Ethereum" };
  const usdt = { assetId: "usdt-erc20", network: "ethereum", contractAddress: USDT.toLowerCase() };
  expect(matchesOtherAssetsHistory(row(), eth)).toBe(true);
  // The contract makes this a token row, even though it names "eth" as its asset.
  expect(matchesOtherAssetsHistory(row(USDT, "eth"), eth)).toBe(false);
  expect(matchesOtherAssetsHistory(row(USDT), usdt)).toBe(true);
  // With a configured contract, the asset's name alone isn't enough. The name is used just when no
  // contract is configured, as in the next case.
  expect(matchesOtherAssetsHistory(row(undefined, "usdt-erc20"), usdt)).toBe(false);
  const unconfigured = { ...usdt, contractAddress: undefined };
  expect(matchesOtherAssetsHistory(row(undefined, "usdt-erc20"), unconfigured)).toBe(true);
  expect(matchesOtherAssetsHistory({ ...row(), network: "tron" }, eth)).toBe(false);
});

test("mainnet and test networks have their own token contracts, and a zero address isn't a contract", () => {
  const contract = (mode: string, id: string) =>
    getContractAddressByAssetId(mode, id, config.otherAssets);
  // "Home" isn't the mainnet mode, so it gets the Sepolia contract.
  expect([contract("MAIN_NET", "usdt-erc20"), contract("Home", "usdt-erc20")]).toEqual([
    USDT,
    "0x1",
  ]);
  expect([contract("MAIN_NET", "usdt-trc20"), contract("MAIN_NET", "eth")]).toEqual([
    undefined,
    undefined,
  ]);
  // Zeros count as no contract whatever their number and the case of the prefix, but a single
  // other digit at the end makes an address.
  expect(["0x", "0X00", " ", `0x${"0".repeat(39)}1`].map(hasTokenContractAddress)).toEqual([
    false,
    false,
    false,
    true,
  ]);
  // Bitcoin keeps its 8 decimals even though the caller passes 6 as the fallback.
  expect(["bitcoin", "ethereum"].map((name) => getOtherAssetsDisplayDecimals(name, 6))).toEqual([
    8, 6,
  ]);
});

test("a contract that's configured for two tokens of a chain counts for neither", () => {
  const contracts = (section: ServerConfig["otherAssets"]) =>
    ["usdt-erc20", "usdc-erc20", "usdt-bep20"].map((id) =>
      getContractAddressByAssetId("MAIN_NET", id, section),
    );
  const otherChain = { bscMainnetUsdtAddress: USDT };
  // The two addresses differ in letter case alone, so they count as the same contract. The same
  // address on the other chain isn't a duplicate, and that token keeps it.
  const copied = { ethMainnetUsdtAddress: USDT, ethMainnetUsdcAddress: USDT.toLowerCase() };
  expect(contracts({ ...copied, ...otherChain })).toEqual([undefined, undefined, USDT]);
  expect(contracts({ ...copied, ...otherChain, ethMainnetUsdcAddress: "0x2" })).toEqual([
    USDT,
    "0x2",
    USDT,
  ]);
});

test("refreshing Tron's history reloads the last two minutes", () => {
  jest.spyOn(Date, "now").mockReturnValue(1_000_000);
  // Now is 1,000,000, so the window starts at 1,000,000 - 120,000 = 880,000. The earlier 100,000
  // is kept, while 970,000 lies within the window and is moved back to 880,000.
  expect([100_000, 970_000].map(tronRefreshFromTimestamp)).toEqual([100_000, 880_000]);
});
