import { domainSeparator } from "viem";
import { privateKeyToAddress } from "viem/accounts";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { getExchangeRateMEXC } from "../../assets/exchangeRate";
import { getContractAddressByAssetId } from "../../assets/tokenContracts";
import { otherAssetsSection } from "../../endpoints/urls";
import type { EvmPublicClient } from "../../endpoints/evmClients";
import { getERC20TokenBalance } from "./evmReads";
import {
  buildErc20GaslessRequest,
  getGaslessRelayNonce,
  getGaslessTransactionSupported,
  postErc20GaslessRequest,
  sendErc20GaslessApproval,
} from "./gaslessRelay";
import { readPermitDomain, splitSignature } from "./permit";

const network = localNetwork();
const privateKey = "11".repeat(32);
const me = privateKeyToAddress(`0x${privateKey}`);
const friend = privateKeyToAddress(`0x${"22".repeat(32)}`);
const ethereum = { network: "ethereum" } as const;

beforeEach(async () => {
  network.evmNodes.change({ welcomeCoins: false });
  await loadMainNetConfig();
});

const tokenOf = (asset: OtherAssetsAssetId) =>
  getContractAddressByAssetId("MAIN_NET", asset, otherAssetsSection())!;
const balanceOf = async (holder: string, token: string) =>
  (await getERC20TokenBalance("MAIN_NET", "ethereum", holder, token)).balance;

async function requestFor(token: string) {
  const support = await getGaslessTransactionSupported("MAIN_NET", {
    ...ethereum,
    contractAddress: token,
    userAddress: me,
  });
  const build = () =>
    buildErc20GaslessRequest("MAIN_NET", {
      ...ethereum,
      privateKey,
      account: me,
      relayContractAddress: support.relayContractAddress!,
      to: friend,
      amount: 2_000_000n + BigInt(support.flatFee!),
      tokenContractAddress: token,
      supportsPermit: support.supportsPermit!,
    });
  return { support, build };
}

test("a token that supports permits is sent without any ETH, and a request posted twice is paid once", async () => {
  const token = tokenOf("usdc-erc20");
  await network.evmNodes.pay({ to: me, amount: "9000000", token: "USDC" });
  const { support, build } = await requestFor(token);
  expect(support).toMatchObject({ supportsPermit: true, allowance: "0" });
  const request = await build();
  network.next({ path: "/api/relay", drop: true });
  await expect(postErc20GaslessRequest("MAIN_NET", request)).rejects.toThrow("Network Error");
  await expect(postErc20GaslessRequest("MAIN_NET", request)).rejects.toThrow(
    "Failed to send gasless transaction",
  );
  // This nonce tells the send flow that the request was carried out.
  expect(await getGaslessRelayNonce("MAIN_NET", { ...ethereum, account: me })).toBe(1);
  expect(await balanceOf(friend, token)).toBe(2_000_000n);
  expect(await balanceOf(me, token)).toBe(7_000_000n - BigInt(support.flatFee!));
});

test("a request is still valid if the device's clock is behind the chain's", async () => {
  const token = tokenOf("usdc-erc20");
  await network.evmNodes.pay({ to: me, amount: "9000000", token: "USDC" });
  network.evmNodes.moveClock({ chain: "ethereum", seconds: 1200 });
  const { build } = await requestFor(token);
  await postErc20GaslessRequest("MAIN_NET", await build());
  expect(await balanceOf(friend, token)).toBe(2_000_000n);
});

test("a token that doesn't support permits is sent after a single approval", async () => {
  const token = tokenOf("usdt-erc20");
  await network.evmNodes.pay({ to: me, amount: String(10n ** 18n) });
  await network.evmNodes.pay({ to: me, amount: "9000000", token: "USDT" });
  const { support, build } = await requestFor(token);
  const approve = (more = {}) =>
    sendErc20GaslessApproval("MAIN_NET", {
      ...ethereum,
      privateKey,
      contractAddress: token,
      relayAddress: support.relayContractAddress!,
      requiredAllowance: 2_500_000n,
      ...more,
    });
  const onBroadcast = jest.fn();
  const approval = await approve({ onBroadcast });
  expect(onBroadcast).toHaveBeenCalledWith(approval?.hash);
  expect(await approve({ knownTxHash: approval?.hash })).toBeUndefined();
  expect(network.calls({ method: "eth_sendRawTransaction" })).toHaveLength(1);

  await postErc20GaslessRequest("MAIN_NET", await build());
  expect(await balanceOf(friend, token)).toBe(2_000_000n);
});

test("an unavailable relay counts as unsupported, and an unknown or invalid exchange rate as 0", async () => {
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  network.next({ path: "/gasless/", status: 503 });
  const about = { ...ethereum, contractAddress: tokenOf("usdc-erc20"), userAddress: me };
  expect(await getGaslessTransactionSupported("MAIN_NET", about)).toEqual({ supported: false });
  expect(await getExchangeRateMEXC("ETHUSDT")).toBeGreaterThan(0);
  expect(await getExchangeRateMEXC("NONE")).toBe(0);
  network.next({ path: "/ticker/price", body: { price: "-1" } });
  expect(await getExchangeRateMEXC("ETHUSDT")).toBe(0);
});

describe("the domain of a permit", () => {
  const token = `0x${"7".repeat(40)}` as const;
  const separatorOf = (version: string) =>
    domainSeparator({ domain: { name: "Coin", version, chainId: 1, verifyingContract: token } });
  const told = ["0x0f", "Told", "9", 5n, friend, "0x", []];

  test.each([
    [
      "the token's own values if it reports them",
      { eip712Domain: told },
      { name: "Told", version: "9", chainId: 5 },
    ],
    [
      "version 2 if that matches the token's separator",
      { DOMAIN_SEPARATOR: separatorOf("2"), version: "1" },
      { version: "2" },
    ],
    [
      "version 1 if that matches the token's separator",
      { DOMAIN_SEPARATOR: separatorOf("1"), version: "2" },
      { version: "1" },
    ],
    [
      "the token's own version if neither matches",
      { DOMAIN_SEPARATOR: separatorOf("3"), version: "3" },
      { version: "3" },
    ],
    [
      "version 1 if the token reports none",
      {},
      { version: "1", chainId: 1, verifyingContract: token },
    ],
  ])("has %s", async (_, answers, domain) => {
    const known: Record<string, unknown> = { name: "Coin", ...answers };
    const readContract = async ({ functionName }: { functionName: string }) => {
      if (!(functionName in known)) throw new Error("no such function");
      return known[functionName];
    };
    const client = { readContract } as unknown as EvmPublicClient;
    expect(await readPermitDomain(client, token, 1)).toMatchObject(domain);
  });
});

test("a signature's last byte is written as contracts expect it", () => {
  const vOf = (end: string) => splitSignature(`0x${"a".repeat(64)}${"b".repeat(64)}${end}`).v;
  expect(["00", "01", "1b", "1c"].map(vOf)).toEqual([27, 28, 27, 28]);
});
