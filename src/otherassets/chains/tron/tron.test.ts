import { TronWeb } from "tronweb";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { getContractAddressByAssetId } from "../../assets/tokenContracts";
import { otherAssetsSection } from "../../endpoints/urls";
import { getTronTransactions } from "./tronHistory";
import { getTronTransactionOutcome } from "./tronOutcome";
import {
  getTRC20TokenBalance,
  getTronAccountResource,
  getTronChainParameter,
  getTrxBalance,
  getTrxTransactionReceipt,
  isTronAccountActivated,
} from "./tronReads";
import {
  broadcastTronTransaction,
  createTrc20Transaction,
  createTrxTransaction,
  getTrc20EstimateEnergy,
  postTronTransaction,
  signTronTransaction,
} from "./tronTransfers";

const network = localNetwork();
const privateKey = "11".repeat(32);
const addressOf = (key: string) => TronWeb.address.fromPrivateKey(key) as string;
const me = addressOf(privateKey);
const friend = addressOf("22".repeat(32));
const TRX = 1_000_000n;
const usdt = () => getContractAddressByAssetId("MAIN_NET", "usdt-trc20", otherAssetsSection())!;

beforeEach(async () => {
  network.tron.change({ welcomeCoins: false });
  await loadMainNetConfig();
  await network.tron.pay({ to: me, amount: String(100n * TRX) });
});

test("resending a TRX transfer after a lost response doesn't pay twice", async () => {
  expect(await getTrxBalance("MAIN_NET", me)).toEqual({ address: me, balance: 100n * TRX });
  expect(await isTronAccountActivated("MAIN_NET", friend)).toBe(false);
  const transfer = { from: me, to: friend, value: 3n * TRX, memo: "0x isn't a number: ü" };
  const unsigned = await createTrxTransaction("MAIN_NET", transfer);
  const memo = Buffer.from(unsigned.raw_data.data ?? "", "hex").toString();
  expect(memo).toBe(transfer.memo);

  const signed = await signTronTransaction("MAIN_NET", unsigned, `0x${privateKey}`);
  network.next({ path: "broadcasttransaction", drop: true });
  await expect(broadcastTronTransaction("MAIN_NET", signed)).rejects.toThrow("Network Error");
  expect(await broadcastTronTransaction("MAIN_NET", signed)).toMatchObject({
    code: "DUP_TRANSACTION_ERROR",
    txid: signed.txID,
  });
  const { expiration } = signed.raw_data;
  expect(await getTronTransactionOutcome("MAIN_NET", signed.txID, expiration)).toEqual({
    status: "confirmed",
    txHash: signed.txID,
    // The price of a new account and a memo.
    fee: 2_100_000,
  });
  expect((await getTrxBalance("MAIN_NET", friend)).balance).toBe(3n * TRX);
  expect((await getTrxBalance("MAIN_NET", me)).balance).toBe(97n * TRX - 2_100_000n);
  expect(await isTronAccountActivated("MAIN_NET", friend)).toBe(true);
  expect((await getTronTransactions("MAIN_NET", me)).txs).toMatchObject([
    { txId: signed.txID, transferType: "send", to: friend, value: String(3n * TRX) },
    { transferType: "receive" },
  ]);
});

test("a transfer that the account's free bandwidth covers costs nothing", async () => {
  await network.tron.pay({ to: friend, amount: "1" });
  const transfer = await createTrxTransaction("MAIN_NET", { from: me, to: friend, value: TRX });
  await postTronTransaction("MAIN_NET", transfer, privateKey);
  const { txID: hash } = transfer;
  expect(await getTrxTransactionReceipt("MAIN_NET", { hash })).toMatchObject({ fee: 0 });
  expect((await getTrxBalance("MAIN_NET", me)).balance).toBe(99n * TRX);
});

test("an invalid response isn't mistaken for a balance of 0, a rejection, or an empty history", async () => {
  const unsigned = await createTrxTransaction("MAIN_NET", { from: me, to: friend, value: 1n });
  const signed = await signTronTransaction("MAIN_NET", unsigned, privateKey);
  for (const [body, words] of [
    [{ Error: "NullPointerException" }, "NullPointerException"],
    ["<html>Busy</html>", "can't be read"],
  ] as const) {
    network.next({ path: "getaccount", body });
    await expect(getTrxBalance("MAIN_NET", me)).rejects.toThrow(words);
    network.next({ path: "broadcasttransaction", body });
    await expect(broadcastTronTransaction("MAIN_NET", signed)).rejects.toThrow(words);
  }
  network.next({ path: "broadcasttransaction", body: {} });
  await expect(broadcastTronTransaction("MAIN_NET", signed)).rejects.toThrow("didn't say");
  network.next({ path: "triggerconstantcontract", body: { result: { result: true } } });
  const payment = { from: me, to: friend, value: 1n, contractAddress: usdt() };
  jest.spyOn(console, "warn").mockImplementationOnce(() => undefined);
  await expect(getTrc20EstimateEnergy("MAIN_NET", payment)).rejects.toThrow("fee estimate");
  network.next({ path: "/v1/accounts/", body: { success: false, error: "Busy" } });
  await expect(getTronTransactions("MAIN_NET", me)).rejects.toThrow("can't be read");
});

test("a token transfer costs what was estimated, excluding the contract owner's share", async () => {
  await network.tron.pay({ to: me, amount: "9000000", token: "USDT" });
  const contractAddress = usdt();
  const transfer = { from: me, to: friend, value: 4_000_000n, contractAddress };
  const energy = await getTrc20EstimateEnergy("MAIN_NET", transfer);
  const price = (await getTronChainParameter("MAIN_NET", "getEnergyFee"))!.value!;
  const before = await getTronAccountResource("MAIN_NET", me);
  expect(before).toMatchObject({ freeNetLimit: 600, freeNetUsed: 0 });

  const feeLimit = Math.ceil(energy * price * 1.2);
  const unsigned = await createTrc20Transaction("MAIN_NET", { ...transfer, feeLimit });
  expect(await postTronTransaction("MAIN_NET", unsigned, privateKey)).toMatchObject({
    result: true,
  });
  const hash = unsigned.txID;
  expect(await getTrxTransactionReceipt("MAIN_NET", { hash })).toMatchObject({
    status: "SUCCESS",
    fee: Math.ceil(energy * price),
  });
  const balanceOf = (holder: string) => getTRC20TokenBalance("MAIN_NET", holder, contractAddress);
  expect(await balanceOf(friend)).toEqual({ address: friend, balance: 4_000_000n, decimals: 6 });
  expect((await balanceOf(me)).balance).toBe(5_000_000n);

  const tooLittle = await createTrc20Transaction("MAIN_NET", { ...transfer, feeLimit: 1000 });
  await postTronTransaction("MAIN_NET", tooLittle, privateKey);
  const failed = await getTrxTransactionReceipt("MAIN_NET", { hash: tooLittle.txID });
  expect(failed.status).toBe("OUT_OF_ENERGY");
});

test("a contract's owner never pays for more energy than their share, their limit, or what they have left", async () => {
  const transfer = { from: me, to: friend, value: 1n, contractAddress: usdt() };
  const run = { result: { result: true }, energy_used: 30_000, constant_result: [""] };
  /** Contracts are cached by network mode, so each case uses its own. */
  const estimate = (terms: object, resource: object, mode: string) => {
    network.next({ path: "triggerconstantcontract", body: run });
    network.next({
      path: "getcontract",
      body: { origin_address: `41${"0".repeat(40)}`, ...terms },
    });
    network.next({ path: "getaccountresource", body: resource });
    return getTrc20EstimateEnergy(mode, transfer);
  };
  const mine = { consume_user_resource_percent: 0, origin_energy_limit: 10_000 };
  expect(await estimate(mine, { EnergyLimit: 5000 }, "a")).toBe(25_000);
  expect(await estimate(mine, { EnergyLimit: 50_000 }, "b")).toBe(20_000);
  expect(await estimate({ ...mine, consume_user_resource_percent: 100 }, {}, "c")).toBe(30_000);
  // An owner who has used more than their limit pays nothing, and doesn't make the transfer more expensive.
  expect(await estimate(mine, { EnergyLimit: 10, EnergyUsed: 900 }, "d")).toBe(30_000);
});

test("the history lists TRX transfers, and token transfers page by page", async () => {
  await network.tron.pay({ to: me, amount: "700", token: "USDT" });
  await network.tron.pay({ to: me, amount: "800", token: "USDT" });
  const coins = await getTronTransactions("MAIN_NET", me);
  expect(coins).toMatchObject({ rawCount: 1, txs: [{ transferType: "receive", asset: "trx" }] });
  expect(coins.txs[0]).toMatchObject({ to: me, value: String(100n * TRX), status: "SUCCESS" });

  const page = (fingerprint?: string) =>
    getTronTransactions("MAIN_NET", me, 0, "trc20", 0, 1, usdt(), fingerprint);
  const first = await page();
  expect(first.txs).toMatchObject([{ value: "800", asset: "usdt-trc20", decimal: 6 }]);
  const second = await page(first.fingerprint);
  expect(second.txs).toMatchObject([{ value: "700" }]);
  expect(second.fingerprint).toBeUndefined();
});

test("the token history skips items that have no token or aren't transfers, and keeps the rest of the page", async () => {
  const token_info = { address: usdt(), decimals: 6, symbol: "USDT" };
  const item = { transaction_id: "a", from: me, to: me, value: "5", block_timestamp: 2000 };
  const data = [
    { ...item, token_info, type: "Transfer" },
    { ...item, token_info, type: "Approval" },
    { ...item, token_info: {} },
    { ...item, block_timestamp: 1000 },
  ];
  network.next({ path: "/v1/accounts/", body: { data } });
  const { txs, ...page } = await getTronTransactions("MAIN_NET", me, 0, "trc20");
  expect(txs.map(({ transferType }) => transferType)).toEqual(["send", "receive"]);
  expect(page).toEqual({ rawCount: 4, oldestRawTimestamp: 1000, fingerprint: undefined });
});
