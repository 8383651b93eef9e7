import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import { buildOtherAssetsNetworks, OTHER_ASSETS_PATHS } from "../derived/buildOtherAssetsNetworks";
import { deriveHdWallets, deriveOtherAssetsKeys } from "./keySet";
import { getPathForChain } from "./paths";
import { deriveSlip10Ed25519 } from "./slip10";

const PHRASE = `${"abandon ".repeat(11)}about`;
const EVM = "m/44'/60'/0'/0/0";

// Computed with other libraries: bip39, bip32, bitcoinjs-lib, ethers, ed25519-hd-key, and tweetnacl.
const KEYS = {
  ethereum: {
    path: EVM,
    address: "0x9858EfFD232B4033E47d90003D41EC34EcaEda94",
    privateKey: "1ab42cc412b618bdea3a599e3c9bae199ebf030895b039e9db1e30dafb12b727",
  },
  solana: {
    address: "HAgk14JpMQLgt6rVgv7cBQFJWFto5Dqxi472uT3DKpqk",
    privateKey: "37df573b3ac4ad5b522e064e25b63ea16bcbe79d449e81a0268d1047948bb445",
  },
  bitcoin: {
    path: "m/84'/0'/0'/0/0",
    address: "bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu",
    publicKey: "0330d54fd0dd420a6e5f8d3624f5f3482cae350f79d5f0753bf5beef9c2d91af3c",
    privateKey: "4604b4b710fe91f584fff084e1a9159fe4f8408fff380596a604948474ce4fa3",
  },
  zcash: {
    path: "m/44'/133'/0'/0/0",
    address: "t1XVXWCvpMgBvUaed4XDqWtgQgJSu1Ghz7F",
    publicKey: "03db98d8f87716269ed31879aef19bdadbc869a9ea67729e36332d023b916cbcc9",
    privateKey: "59eb13b2361c4fee7dcc028444052c64d28f40a89db24ead9e14ab48c260a0d7",
  },
};
const TEST_NET_ADDRESSES = {
  solana: { address: KEYS.solana.address },
  bitcoin: { address: "tb1q6rz28mcfaxtmd6v789l9rrlrusdprr9pqcpvkl" },
  zcash: { address: "tmF1xjfhsSzhy55dmhorzTnKjtHhZmPKzts" },
};

test("a recovery phrase results in the same wallets as in other programs", async () => {
  const keys = await deriveOtherAssetsKeys(PHRASE, OTHER_ASSETS_PATHS, "MAIN_NET");
  const { hd, ...others } = keys;
  const { ethereum, ...rest } = KEYS;
  expect(others).toEqual(rest);
  expect(hd[0]).toEqual(ethereum);
  expect(hd[2]).toBe(hd[0]);
  const evm = { address: ethereum.address, privateKey: ethereum.privateKey };
  expect(buildOtherAssetsNetworks(keys)).toMatchObject({
    ethereum: { ...evm, assets: { "usdc-erc20": { balance: "0", decimals: 6, symbol: "USDC" } } },
    "bnb-smart-chain": { ...evm, assets: { bnb: { decimals: 18 } } },
    tron: {
      address: "TUEZSdKsoDHQMeZwihtdoBiN46zxhGWYdH",
      privateKey: "b5a4cea271ff424d7c31dc12a3e43e401df7a40d7412a15750f3f0b6b5449a28",
    },
    solana: rest.solana,
    bitcoin: { address: rest.bitcoin.address, assets: { btc: {} } },
    zcash: { address: rest.zcash.address },
  });
});

test("every network except mainnet has testnet wallets on Bitcoin and Zcash", async () => {
  expect(await deriveOtherAssetsKeys(PHRASE, [], "TEST_NET_2")).toMatchObject(TEST_NET_ADDRESSES);
  expect(await deriveOtherAssetsKeys(PHRASE, [], "My node")).toMatchObject(TEST_NET_ADDRESSES);
});

test("a phone, which has no Web Crypto, derives the same keys", async () => {
  const subtle = jest.spyOn(crypto, "subtle", "get").mockReturnValue(undefined as never);
  expect(await deriveHdWallets(PHRASE, [EVM])).toEqual([KEYS.ethereum]);
  subtle.mockRestore();
});

// From SLIP-10 itself: test vector 1 for ed25519.
test.each([
  [
    "m",
    "90046a93de5380a72b5e45010748567d5ea02bbf6522f979e05c0d8d8ca9fffb",
    "2b4be7f19ee27bbf30c667b642d5f4aa69fd169872f8fc3059c08ebae2eb19e7",
  ],
  [
    "m/0'/1'/2'/2'/1000000000'",
    "68789923a0cac2cd5a29172a475fe9e0fb14cd6adb5ad98a3fa70333e7afa230",
    "8f94d394a8e8fd6b1bc2f3f49f5c47e385281d5c17e65324b0f62483e37e8793",
  ],
])("the ed25519 key at %s matches the standard's", (path, chainCode, privateKey) => {
  const node = deriveSlip10Ed25519(hexToBytes("000102030405060708090a0b0c0d0e0f"), path);
  expect(bytesToHex(node.chainCode)).toBe(chainCode);
  expect(bytesToHex(node.privateKey)).toBe(privateKey);
});

test.each(["m/44'/501'/0'/0", "44'/501'", "m/2147483648'", "m/", "m/0x1'"])(
  "%s isn't a valid path for an ed25519 key",
  (path) => {
    expect(() => deriveSlip10Ed25519(new Uint8Array(64), path)).toThrow(
      `Invalid derivation path: ${path}`,
    );
  },
);

test("the error for an invalid path includes the path", async () => {
  await expect(deriveHdWallets(PHRASE, [EVM, "m/x"])).rejects.toThrow(
    "Invalid derivation path: m/x",
  );
  expect(() => getPathForChain("solana")).toThrow("no BIP-32 path");
});
