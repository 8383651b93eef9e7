// The same payment, tried again by one road or another, on a real EVM node with the relay of the first generation.
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { friend, sender } from "../../../../tools/test/gaslessTransfer";
import { getContractAddressByAssetId } from "../../assets/tokenContracts";
import { getERC20TokenBalance } from "../../chains/evm/evmReads";
import { getGaslessTransactionSupported } from "../../chains/evm/gaslessRelay";
import { otherAssetsSection } from "../../endpoints/addresses";
import { keptTransfers } from "../../kept/transferShelves";
import { useUnsettledTransferStore } from "../../kept/useUnsettledTransferStore";
import { networkTransfersOf } from "../../transfers/networkTransfers";
import type { PlannedTransfer } from "../../transfers/plannedTransfer";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import { sendDirectly } from "./sendDirectly";
import { sendThroughFirst } from "./sendThroughRelay";

const network = localNetwork();
const privateKey = "11".repeat(32);
const AMOUNT = 2_000_000n;
const POST = { method: "eth_sendRawTransaction" };
const RELAY = { path: "/api/relay" };

const params: OtherAssetsSendSummaryParams = {
  network: "ethereum",
  assetId: "usdc-erc20",
  assetSymbol: "USDC",
  address: friend,
  amount: "2",
  decimals: 6,
};

const transferOf = (): PlannedTransfer => ({
  networkMode: "MAIN_NET",
  asset: SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(({ id }) => id === "usdc-erc20")!,
  contract: getContractAddressByAssetId("MAIN_NET", "usdc-erc20", otherAssetsSection()),
  from: sender,
  to: friend,
  amount: AMOUNT,
});

const received = async () =>
  (await getERC20TokenBalance("MAIN_NET", "ethereum", friend, transferOf().contract!)).balance;

const recorded = jest.fn();

async function direct(more: Partial<OtherAssetsSendSummaryParams> = {}) {
  const transfer = transferOf();
  const shown = await (await networkTransfersOf("ethereum")).readFee(transfer);
  return sendDirectly({
    params: { ...params, ...more },
    transfer,
    privateKey,
    shown,
    problem: () => undefined,
    onStage: () => undefined,
    onFee: () => undefined,
    record: recorded,
  });
}

async function gasless(fee?: bigint) {
  const transfer = transferOf();
  const support = await getGaslessTransactionSupported("MAIN_NET", {
    network: "ethereum",
    contractAddress: transfer.contract!,
    userAddress: sender,
  });
  return sendThroughFirst({
    params: { ...params, useGasless: true },
    transfer,
    privateKey,
    fee: fee ?? BigInt(support.flatFee!),
    relayContractAddress: support.relayContractAddress!,
    supportsPermit: true,
    onStage: () => undefined,
  });
}

beforeEach(async () => {
  await loadMainNetConfig();
  network.evmNodes.change({ welcomeCoins: false });
  await network.evmNodes.pay({ to: sender, amount: String(10n ** 18n) });
  await network.evmNodes.pay({ to: sender, amount: "9000000", token: "USDC" });
  useUnsettledTransferStore.setState({ transfers: {} });
  recorded.mockClear();
});
afterEach(() => jest.restoreAllMocks());

test("a direct transfer whose answer is lost ends in its result when it is sent again", async () => {
  network.next({ ...POST, drop: true });
  expect(await direct()).toMatchObject({ kind: "open" });
  expect(recorded).not.toHaveBeenCalled();
  expect(await direct()).toMatchObject({ kind: "sent", isFeeInToken: false });
  expect(recorded).toHaveBeenCalledTimes(1);
  expect(await received()).toBe(AMOUNT);
});

test("days later the same payment is another one: a warning first, then it is paid", async () => {
  network.next({ ...POST, drop: true });
  await direct();
  jest.spyOn(Date, "now").mockReturnValue(Date.now() + 2 * 86_400_000);
  expect(await direct()).toEqual({ kind: "paidBefore" });
  expect([recorded.mock.calls.length, keptTransfers().length]).toEqual([0, 0]);
  expect(await direct()).toMatchObject({ kind: "sent" });
  expect(await received()).toBe(AMOUNT * 2n);
});

test("a resumed transfer shows its result, however old it is", async () => {
  network.next({ ...POST, drop: true });
  await direct();
  jest.spyOn(Date, "now").mockReturnValue(Date.now() + 2 * 86_400_000);
  expect(await direct({ isResumed: true })).toMatchObject({ kind: "sent" });
});

test("what is open on one road is not paid by the other", async () => {
  network.next({ ...POST, status: 503 });
  await direct();
  expect(await gasless()).toMatchObject({ kind: "refused" });
  network.next({ ...POST, drop: true });
  await direct();
  expect(await gasless()).toEqual({ kind: "paidBefore" });
  expect(await received()).toBe(AMOUNT);

  network.next({ ...RELAY, status: 503 });
  expect(await gasless()).toMatchObject({ kind: "open" });
  expect(await direct()).toMatchObject({ kind: "refused" });
  expect(await gasless()).toMatchObject({ kind: "sent", isFeeInToken: true });
  expect(await received()).toBe(AMOUNT * 2n);
});

test("a gasless request without an answer is not signed a second time when the fee changes", async () => {
  network.next({ ...RELAY, drop: true });
  expect(await gasless()).toMatchObject({ kind: "open" });
  expect(await gasless(1n)).toEqual({ kind: "paidBefore" });
  expect(await received()).toBe(AMOUNT);
});
