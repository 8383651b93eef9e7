/*
 * Tests address validation, address comparison and the mapping between chains and networks. The
 * first two tests are tables with one case per row, and the third compares the lookups with the
 * configured networks.
 */
import { addressRegexOf } from "@/base/addresses/recipient";
import { EVM_NETWORKS, SUPPORTED_OTHER_ASSETS_NETWORK } from "@/base/config/otherAssets";
import { areAddressesEqual, isAddressValidForChain } from "./addressRules";
import {
  chainTypeForOtherAssetsNetwork,
  evmCrossAddTargets,
  getAddressBookChain,
  otherAssetsNetworkForChain,
  type AddressBookChainType,
} from "./chains";

/**
 * 128 hex digits, the body of the main chain addresses below. The "too long" row adds one more.
 */
const hex = "ab".repeat(64);
const EVM = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
const BITCOIN = "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4";
const TEST_BITCOIN = "tb1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3q0sl5k7";
const ZCASH = "t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC";
const TEX = "tex1s2rt77ggv6q989lr49rkgzmh5slsksa9khdgte";
const TRON = "TJRabPrwbZy45sbavfcjinPJC18kjpRTv8";
const SOLANA = "4fYNw3dojWmQ4dXtSGE9epjRGy9pFSx62YypT7avPYvA";
const TOKEN_PROGRAM = "TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA";

// `replace` with a string changes only the first match, so "wrong checksum" rows differ from a
// valid address in one character. The leading space in the second row checks that input is
// trimmed.
test.each<[AddressBookChainType, string, string, string]>([
  // The third column lists where the address is valid: on the mainnet, the testnet, or a user-added network.
  ["KELV", `kel1${hex}`, "main, own", "legacy"],
  ["KELV", ` 0xKEL01007${hex}`, "main, own", "current"],
  ["KELV", `kel01207${hex}`, "test", "current"],
  ["KELV", `kel01007${hex}0`, "", "too long"],
  ["BTC", BITCOIN, "main", "main"],
  ["BTC", TEST_BITCOIN, "test, own", "test"],
  ["ZEC", ZCASH, "main", "transparent"],
  ["ZEC", TEX, "main", "TEX"],
  ["ETH", EVM, "main, test, own", "checksum"],
  ["VEXA", EVM.toLowerCase(), "main, test, own", "lowercase"],
  ["BSC", EVM.replace("B", "b"), "", "wrong checksum"],
  ["TRON", TRON, "main, test, own", "base58"],
  ["TRON", TRON.replace("8", "9"), "", "wrong checksum"],
  ["SOL", SOLANA, "main, test, own", "key"],
  ["SOL", TOKEN_PROGRAM, "", "a program"],
])('%s address %s is valid on these networks: "%s" (%s)', (chainType, address, nets) => {
  // The names are joined in this order, so the third column must list them as main, test, own. An
  // address that is valid nowhere gives "".
  const modes = { main: "MAIN_NET", test: "TEST_NET_2", own: "Home" };
  const good = Object.entries(modes)
    .filter(([, mode]) => isAddressValidForChain(chainType, address, addressRegexOf(mode), mode))
    .map(([name]) => name);
  expect(good.join(", ")).toBe(nets);
});

// Pairs that differ only in case are equal where case carries no meaning, as in bech32 and EVM
// addresses, and different in base58, where "A" and "a" are separate digits.
test.each<[AddressBookChainType, string, string, boolean]>([
  ["KELV", `0xKEL1${hex.toUpperCase()}`, `kel1${hex} `, true],
  ["ETH", EVM, EVM.toLowerCase(), true],
  ["BTC", BITCOIN, BITCOIN.toUpperCase(), true],
  ["BTC", "1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa", "1a1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa", false],
  ["ZEC", TEX, TEX.toUpperCase(), true],
  ["ZEC", ZCASH, ZCASH.toLowerCase(), false],
  ["TRON", TRON, TRON.toLowerCase(), false],
  ["SOL", SOLANA, ` ${SOLANA}`, true],
])("%s: %s and %s are the same address: %p", (chainType, first, second, isSame) => {
  expect(areAddressesEqual(first, second, chainType)).toBe(isSame);
});

test("networks map to contact chains and back, unknown ones get a default, and only EVM chains share addresses", () => {
  for (const network of Object.values(SUPPORTED_OTHER_ASSETS_NETWORK)) {
    expect(otherAssetsNetworkForChain(chainTypeForOtherAssetsNetwork(network))).toBe(network);
  }
  // Vexa is one of the wallet's own chains and has no `network`, hence undefined. "DOGE" is in no
  // list, so the lookup falls back to the first chain.
  expect(otherAssetsNetworkForChain("VEXA")).toBeUndefined();
  expect(chainTypeForOtherAssetsNetwork(undefined)).toBe("ETH");
  expect(getAddressBookChain("DOGE").chainType).toBe("KELV");
  // Ethereum is left out because a chain is never its own target. Vexa is added by hand because
  // it's an EVM chain without a `network`. Sets make the order irrelevant.
  const others = EVM_NETWORKS.filter((network) => network !== "ethereum");
  expect(new Set(evmCrossAddTargets("ETH").map(({ chainType }) => chainType))).toEqual(
    new Set(["VEXA", ...others.map(chainTypeForOtherAssetsNetwork)]),
  );
  expect(evmCrossAddTargets("BTC")).toEqual([]);
});
