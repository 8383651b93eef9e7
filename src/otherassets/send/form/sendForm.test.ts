/*
 * Checks the logic behind the send form without rendering it: recipient and amount checks, the
 * standard form of addresses, the maximum amount after the fee, and the order of the asset picker.
 * The address constants are shared by several tests. The picker tests run on the app's real asset
 * list, so changing that list's order can change the expected IDs.
 */
import { asEvmRecipient } from "@/base/addresses/evmAddress";
import type { OtherAssetsAsset, OtherAssetsNetwork } from "@/base/config/otherAssets";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { calculateMaxAmountAfterFee } from "../../transfers/maxAfterFee";
import { buildOtherAssetPickerRows } from "./assetPickerRows";
import { createSendOtherAssetsFormSchema, normalizeRecipient } from "./sendFormSchema";

const EVM = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
const SIGNET = "tb1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3q0sl5k7";
const BITCOIN = "bc1qrcl29p79agjrjnd2quk2s9u9jypu4lr3p7cjle";
const UNIFIED = `u1${"q".repeat(60)}`;
const TRON = "TJRabPrwbZy45sbavfcjinPJC18kjpRTv8";
/**
 * The same account as `TRON`, written in hex. The form accepts both and turns this one into
 * `TRON`.
 */
const TRON_HEX = "415cbdd86a2fa8dc4bddd8a8f69dba48572eec07fb";

const EMPTY = { network: "", address: "", amount: "", assetSymbol: "" };

// Each row holds the network, the typed address and the last part of the expected error key. With
// no network chosen, an address that isn't empty passes. Mixed-case EVM addresses must match their
// checksum, so changing one letter's case fails, while all lower case passes.
test.each<[OtherAssetsNetwork | "", string, string?]>([
  ["", EVM, undefined],
  ["ethereum", "   ", "requiredAddress"],
  ["ethereum", ` ${EVM.toLowerCase()} `, undefined],
  ["ethereum", EVM.replace("0B", "0b"), "invalidAddress"],
  ["ethereum", `0x${EVM.slice(2).toUpperCase()}`, "invalidAddress"],
  ["tron", EVM, "invalidAddress"],
  ["tron", TRON_HEX, undefined],
  ["tron", TRON_HEX.slice(0, -1), "invalidAddress"],
  ["bitcoin", BITCOIN.toUpperCase(), undefined],
  ["bitcoin", SIGNET, "bitcoinWrongNetwork"],
  ["zcash", "tmBsTi2xWTjUdEXnuTceL7fecEQKeWaPDJd", "zcashWrongNetwork"],
  ["zcash", UNIFIED, "zcashShieldedUnsupported"],
  ["zcash", "Zcash:t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC", "invalidAddress"],
])("checks the recipient on %p: %s", (network, address, expected) => {
  // Decimals and balance don't matter here, because only the address problem is read.
  const schema = createSendOtherAssetsFormSchema(6, 1n, network, "mainnet", "mainnet");
  const { address: problem } = schema.problemsOf({ ...EMPTY, address });
  expect(problem).toBe(expected && `otherAssets:send.${expected}`);
});

// The balance is 500,000 base units at 6 decimals, which is 0.5. So 0.5 just fits, and 0.500001 is
// one unit too much.
test.each([
  ["0,5", "0.5", undefined],
  ["007", "7", "wallet:send.insufficientBalance"],
  ["00.5", "0.5", undefined],
  ["0.500001", "0.500001", "wallet:send.insufficientBalance"],
  ["0", "0", undefined],
  [" ", "", "otherAssets:send.amountRequired"],
])("cleans up and checks the amount %p", (amount, clean, expected) => {
  const schema = createSendOtherAssetsFormSchema(6, 500_000n, "tron");
  const values = { network: "tron", address: "", amount, assetSymbol: "USDT" };
  expect(schema.problemsOf(values).amount).toBe(expected);
  expect(schema.valuesOf(values).amount).toBe(clean);
});

test("a contact whose address was saved in capitals can be paid", () => {
  // An all-capitals address is rejected when typed into the form, but `asEvmRecipient` restores
  // its checksum form. The other entries must come back unchanged.
  const saved = [`0x${EVM.slice(2).toUpperCase()}`, EVM, EVM.toLowerCase(), TRON];
  expect(saved.map(asEvmRecipient)).toEqual([EVM, EVM, EVM.toLowerCase(), TRON]);
});

test("a recipient's address leaves the form in the same format, however it was typed", () => {
  const of = (network: OtherAssetsNetwork, address: string) =>
    normalizeRecipient(network, address, "mainnet", "mainnet");
  expect(of("ethereum", EVM.toLowerCase())).toBe(EVM);
  expect(of("bitcoin", BITCOIN.toUpperCase())).toBe(BITCOIN);
  expect(of("bitcoin", SIGNET)).toBeUndefined();
  expect([TRON, TRON_HEX, TRON_HEX.toUpperCase()].map((one) => of("tron", one))).toEqual([
    TRON,
    TRON,
    TRON,
  ]);
});

// The columns are the balance, the fee for an amount, the expected amount and fee, and the number
// of estimates. In the last row, asking for 100, 67 and 78 gives fees of 33, 22 and 26, and 100 -
// 26 leaves the expected 74 after three calls.
test.each<[string, bigint, (amount: bigint) => bigint, [bigint, bigint], number]>([
  ["a constant fee", 100n, () => 10n, [90n, 10n], 2],
  ["no fee", 100n, () => 0n, [100n, 0n], 1],
  ["a fee above the balance", 5n, () => 10n, [0n, 10n], 1],
  ["a fee that never settles", 100n, (amount) => amount / 3n, [74n, 26n], 3],
])("computes the maximum amount with %s", async (_, balance, feeOf, expected, asked) => {
  const estimate = jest.fn(async (amount: bigint) => feeOf(amount));
  const { amount, fee } = await calculateMaxAmountAfterFee(balance, estimate);
  expect([amount, fee]).toEqual(expected);
  expect(estimate).toHaveBeenCalledTimes(asked);
});

const held = (balance: string, decimals: number) => ({
  balance,
  decimals,
  symbol: "",
  standard: "" as const,
});
const rowsOf = (
  balances: Parameters<typeof buildOtherAssetPickerRows>[1],
  prices = {},
  first?: OtherAssetsNetwork,
) => buildOtherAssetPickerRows(SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS, balances, prices, first);
/**
 * Three IDs are enough to see the order at the top of the list.
 */
const ids = (rows: { option: OtherAssetsAsset }[]) =>
  rows.slice(0, 3).map(({ option }) => option.id);

test("assets are sorted by value only once the prices of all held ones are known", () => {
  // One base unit of each coin. At the prices below, the btc unit is worth 0.0006 dollars and the
  // eth unit far less, so btc moves ahead once both prices are known.
  const both = { eth: held("1", 18), btc: held("1", 8) };
  expect(ids(rowsOf(both))).toEqual(["eth", "usdt-erc20", "usdc-erc20"]);
  expect(ids(rowsOf(both, { BTCUSDT: 60_000 }))).toEqual(["eth", "usdt-erc20", "usdc-erc20"]);
  const sorted = rowsOf(both, { BTCUSDT: 60_000, ETHUSDT: 3000 });
  expect(ids(sorted)).toEqual(["btc", "eth", "usdt-erc20"]);
  expect(sorted.slice(0, 2).map(({ amountText }) => amountText)).toEqual(["0.00000001", "<0.0001"]);
  // Sorted to the top although no prices are passed, because this asset has no ticker and counts
  // as one dollar.
  expect(ids(rowsOf({ "usdt-trc20": held("5", 6) }))[0]).toBe("usdt-trc20");
  // If the recipient's network is known, its assets come first.
  const prices = { BTCUSDT: 60_000, ETHUSDT: 3000 };
  // The btc holding is worth the most but drops behind the Ethereum assets. Within those, the
  // order by value stays.
  expect(ids(rowsOf({ ...both, "usdt-erc20": held("5", 6) }, prices, "ethereum"))).toEqual([
    "usdt-erc20",
    "eth",
    "usdc-erc20",
  ]);
});
