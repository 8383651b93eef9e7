/*
 * Checks what the home screen shows for other assets: their order, their dollar texts, which
 * amounts count as small, and the explorer links of transactions. The expected values pin down
 * edge cases such as unknown prices, equal values and amounts right at a limit.
 */
import {
  type OtherAssetsAssetId,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import {
  OTHER_ASSETS_HOME_ASSET_ORDER,
  otherAssetHomeQuotes,
  sortOtherHomeAssets,
} from "./homeAssets";
import { isSmallBalanceAsset, isSmallValueTransfer } from "./smallAmounts";
import { getOtherAssetsTxExplorerUrl } from "./txExplorer";

const ids = (assets: readonly { id: OtherAssetsAssetId }[]) => assets.map(({ id }) => id);

test("assets are sorted by value, and those of equal value by the default order", () => {
  const account = {
    type: 0,
    networks: {
      tron: { assets: { "usdt-trc20": { balance: "5000000", decimals: 6 } } },
      ethereum: { assets: { eth: { balance: "1000000000000000", decimals: 18 } } },
      // Counts as worthless, since its price is unknown.
      bitcoin: { assets: { btc: { balance: "100000000", decimals: 8 } } },
    },
  } as unknown as OtherAssetsAccount;
  const all = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS;
  expect(ids(sortOtherHomeAssets(all))).toEqual(OTHER_ASSETS_HOME_ASSET_ORDER);
  // The USDT is worth 5,000,000 / 10^6 × 1 = $5 and the ETH 10^15 / 10^18 × 3450 = $3.45. The
  // other assets are all worth 0 and so keep the default order.
  const sorted = sortOtherHomeAssets(all, account, { "usdt-trc20": 1, eth: 3450, btc: 0 });
  const others = OTHER_ASSETS_HOME_ASSET_ORDER.filter((id) => id !== "usdt-trc20" && id !== "eth");
  expect(ids(sorted)).toEqual(["usdt-trc20", "eth", ...others]);
});

// "usdc " with its space and small letters still counts as a stablecoin, so no price is shown.
// 1234.567 becomes $1,234.56, because the value is cut off and not rounded up.
test.each([
  [{ symbol: "USDT", usd: "12.5", rate: 1 }, "$12.50", undefined],
  [{ symbol: "usdc ", usd: "0", rate: 0.999 }, "$0.00", undefined],
  [{ symbol: "ETH", usd: "1234.567", rate: 3456.78912 }, "$1,234.56", "$3,456.7891"],
  [{ symbol: "BTC", usd: "12000000", rate: 0.000012345 }, "$12 M", "$0.00001"],
  [{ symbol: "BTC" }, undefined, undefined],
  [{ symbol: "BTC", zeroBalance: true }, "$0.00", undefined],
])("the dollar value and price shown for %j", (holding, value, price) => {
  expect(otherAssetHomeQuotes({ zeroBalance: false, ...holding })).toEqual({
    usdValueText: value,
    priceText: price,
  });
});

test.each<[boolean, string, number | undefined]>([
  [true, "999999", 0.01],
  [false, "1000000", 0.01],
  [true, "0", 1],
  [false, "0", 0],
  [false, "1", undefined],
  [false, "1", Number.NaN],
])("counts as small (%s): %s base units at a price of %s dollars", (isSmall, amount, price) => {
  expect(isSmallBalanceAsset(amount, 6, price)).toBe(isSmall);
  // Transfers carry their amount in hex, so 999999 becomes 0xf423f. Both functions must agree on
  // the same amount.
  const value = `0x${BigInt(amount).toString(16)}`;
  expect(isSmallValueTransfer({ value, decimal: 6 }, price)).toBe(isSmall);
});

test.each([
  ["MAIN_NET", "bitcoin", "/tx/ab"],
  ["TEST_NET_2", "bitcoin", "/signet/tx/ab"],
  ["My own", "solana", "/tx/ab?cluster=devnet"],
  ["MAIN_NET", "tron", "/#/transaction/ab"],
  ["MAIN_NET", "zcash", "/transactions/ab"],
  ["TEST_NET_2", "zcash", "/tx/ZECTEST/ab"],
])("on %s, the explorer link of a %s transaction ends in %s", (networkMode, network, end) => {
  expect(getOtherAssetsTxExplorerUrl(networkMode, network, "ab")?.endsWith(end)).toBe(true);
  expect(getOtherAssetsTxExplorerUrl(networkMode, network, "")).toBeUndefined();
  // "constructor" is a property that plain objects inherit, so a bare lookup by name would find
  // something. It must not pass for a network.
  expect(getOtherAssetsTxExplorerUrl(networkMode, "constructor", "ab")).toBeUndefined();
});
