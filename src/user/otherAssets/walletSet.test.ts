/*
 * Checks how stored wallets are merged with newly derived ones, and how the network mode decides
 * whether a wallet counts. Both tests build wallets with `wallet`, whose keys and balances show
 * which side of a merge a value came from.
 */
import {
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
  SUPPORTED_OTHER_ASSETS_NETWORK,
  type OtherAssetsNetwork,
} from "@/base/config/otherAssets";
import type { OtherAssetsNetworkWallet } from "./otherAssetsAccount";
import {
  getBitcoinNetworkAccount,
  getOtherAssetsNetworkAddress,
  isOtherAssetsSetupComplete,
  mergeOtherAssetsNetworks,
} from "./walletSet";

/**
 * The two differ only in their prefix, which tells mainnet from testnet, and in the checksum at
 * the end. They have to be valid, since the code under test examines them.
 */
const MAIN = "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4";
const TEST = "tb1qw508d6qejxtdg4y5r3zarvary0c5xw7kxpjzsx";

function wallet(network: OtherAssetsNetwork, address: string, balance = "0") {
  const own = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter((asset) => asset.network === network);
  const assets = own.map(({ id, decimals, standard, symbol }) => [
    id,
    { balance, decimals, standard, symbol },
  ]);
  return {
    network,
    address,
    privateKey: `key of ${address}`,
    assets: Object.fromEntries(assets) as OtherAssetsNetworkWallet["assets"],
  };
}

test("merging derived wallets adds keys and new assets, and keeps balances and wallets with other addresses", () => {
  // Like a wallet whose key hasn't been read from the vault yet.
  const { privateKey: _, ...ethereum } = wallet("ethereum", "0xA", "7");
  // Stands for an asset that became supported after the wallet was stored.
  delete ethereum.assets["usdc-erc20"];
  const stored = {
    type: 0,
    networks: {
      ethereum,
      tron: wallet("tron", "T-old", "8"),
      bitcoin: wallet("bitcoin", TEST, "9"),
    },
  };
  const merged = mergeOtherAssetsNetworks(
    stored,
    {
      ethereum: wallet("ethereum", "0xA"),
      tron: wallet("tron", "T-new"),
      bitcoin: wallet("bitcoin", MAIN),
    },
    "MAIN_NET",
  );
  // The address matches, so the derived key is added. The stored 7 beats the derived 0, and the
  // missing asset comes in with 0.
  expect(merged.ethereum).toMatchObject({
    privateKey: "key of 0xA",
    assets: { eth: { balance: "7" }, "usdc-erc20": { balance: "0" } },
  });
  // With another address, the stored wallet keeps its own key and balance.
  expect(merged.tron).toEqual(wallet("tron", "T-old", "8"));
  // The stored testnet wallet doesn't count on `MAIN_NET`, so its balance of 9 goes with it.
  expect(merged.bitcoin).toEqual(wallet("bitcoin", MAIN));
});

test("a wallet for another network mode isn't used, and leaves the setup incomplete", () => {
  // The addresses of these networks differ between mainnet and testnet.
  const ofMainNet: Partial<Record<OtherAssetsNetwork, string>> = {
    bitcoin: MAIN,
    zcash: "t1Hsc1LR8yKnbbe3twRp88p6vFfC5t7DLbs",
  };
  const networks = Object.fromEntries(
    Object.values(SUPPORTED_OTHER_ASSETS_NETWORK).map((network) => [
      network,
      wallet(network, ofMainNet[network] ?? `on ${network}`),
    ]),
  ) as Record<OtherAssetsNetwork, ReturnType<typeof wallet>>;
  const account = { type: 0, networks };
  expect(getBitcoinNetworkAccount(account, "MAIN_NET")).toBe(networks.bitcoin);
  expect(getOtherAssetsNetworkAddress(account, "bitcoin", "TEST_NET_2")).toBeUndefined();
  // Only Bitcoin and Zcash addresses are checked against the mode, so a made-up Tron address
  // passes.
  expect(getOtherAssetsNetworkAddress(account, "tron", "TEST_NET_2")).toBe("on tron");
  expect(isOtherAssetsSetupComplete(account, "MAIN_NET")).toBe(true);
  expect(isOtherAssetsSetupComplete(account, "TEST_NET_2")).toBe(false);
  // One missing key is enough to make the whole setup incomplete.
  const { privateKey: _, ...locked } = networks.tron;
  const withoutKey = { ...account, networks: { ...networks, tron: locked } };
  expect(isOtherAssetsSetupComplete(withoutKey, "MAIN_NET")).toBe(false);
  expect(isOtherAssetsSetupComplete(undefined, "MAIN_NET")).toBe(false);
});
