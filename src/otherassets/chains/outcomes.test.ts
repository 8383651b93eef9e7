import { privateKeyToAddress } from "viem/accounts";
import { wait } from "@/base/async/wait";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { getNativeBalance, getTokenBalance } from "./balances";
import { getEvmTransactionOutcome, waitForEvmTransactionOutcome } from "./evm/evmOutcome";
import { broadcastSignedEvmTransfer, signEVMTransfer } from "./evm/evmTransfers";
import { getTronTransactionOutcome, waitForTronReceiptStatus } from "./tron/tronOutcome";
import {
  broadcastTronTransaction,
  createTrxTransaction,
  signTronTransaction,
} from "./tron/tronTransfers";

const network = localNetwork();
const privateKey = "11".repeat(32);
const me = privateKeyToAddress(`0x${privateKey}`);
const tronMe = "TCLBgkbfVkJroVBJVqBEsxtPNQEQMTQCLQ";
const tronFriend = "TBia4uHnb3oSSZm5isP284cA7Np1v15Vhi";
const tronToken = "TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t";
const GWEI = 10n ** 9n;

beforeEach(async () => {
  network.evmNodes.change({ welcomeCoins: false });
  network.tron.change({ welcomeCoins: false });
  await loadMainNetConfig();
});

test("an EVM transfer replaced by a copy of itself is confirmed, and one replaced by another transfer is reverted", async () => {
  const otherKey = "22".repeat(32);
  for (const to of [me, privateKeyToAddress(`0x${otherKey}`)]) {
    await network.evmNodes.pay({ to, amount: String(10n ** 18n) });
  }
  network.evmNodes.holdBlocks({ hold: true });
  const replace = async (key: string, secondAmount: bigint) => {
    const send = async (tip: bigint, amount: bigint) => {
      const { serialized, hash } = await signEVMTransfer("MAIN_NET", {
        network: "ethereum",
        privateKey: key,
        to: `0x${"5".repeat(40)}`,
        amount,
        estimatedGas: 21_000n,
        maxFeePerGas: 10n * GWEI + tip,
        maxPriorityFeePerGas: tip,
        nonce: 0,
      });
      await broadcastSignedEvmTransfer("MAIN_NET", { network: "ethereum", serialized });
      return hash;
    };
    const first = await send(GWEI, 7n);
    const outcome = waitForEvmTransactionOutcome("MAIN_NET", "ethereum", first);
    // The replacement is only recognized if the wait has already seen the first transfer.
    const hasSeen = () =>
      network
        .calls({ method: "eth_getTransactionByHash" })
        .some(({ body, status }) => status && JSON.stringify(body).includes(first));
    while (!hasSeen()) await wait(5);
    return { second: await send(3n * GWEI, secondAmount), outcome };
  };
  const copied = await replace(privateKey, 7n);
  const displaced = await replace(otherKey, 8n);
  await network.evmNodes.mine();
  expect(await copied.outcome).toMatchObject({ status: "confirmed", txHash: copied.second });
  expect(await displaced.outcome).toEqual({ status: "reverted", txHash: displaced.second });
});

test("a node that doesn't know an EVM transfer is distinguished from one that can't be reached", async () => {
  network.next({ path: "/ethereum", status: 500 });
  const txHash = `0x${"1".repeat(64)}`;
  const checkOutcome = () => getEvmTransactionOutcome("MAIN_NET", "ethereum", txHash);
  expect(await checkOutcome()).toEqual({ status: "unknown", txHash, rpcUnavailable: true });
  expect(await checkOutcome()).toEqual({ status: "unknown", txHash });
});

test("a Tron transfer counts as expired only if neither the node nor the history service has it in a block, and the chain's time has reached its expiration", async () => {
  await network.tron.pay({ to: tronMe, amount: "9000000" });
  network.tron.holdBlocks({ hold: true });
  const transfer = { from: tronMe, to: tronFriend, value: 5n };
  const unsigned = await createTrxTransaction("MAIN_NET", transfer);
  const signed = await signTronTransaction("MAIN_NET", unsigned, privateKey);
  expect(await broadcastTronTransaction("MAIN_NET", signed)).toMatchObject({ result: true });

  const { txID } = signed;
  const { expiration } = signed.raw_data;
  const at = (now: number) =>
    getTronTransactionOutcome("MAIN_NET", txID, expiration, { now: () => now, retryDelayMs: 1 });
  const headAt = (timestamp: number) => {
    const block_header = { raw_data: { number: 1, timestamp } };
    network.next({ path: "/wallet/getblock", body: { blockID: "0".repeat(64), block_header } });
  };
  expect((await at(expiration + 30_000)).status).toBe("pending");
  // The device's clock may be ahead, or a service may lag behind.
  expect((await at(expiration + 30_001)).status).toBe("pending");
  headAt(expiration);
  expect((await at(expiration + 30_001)).status).toBe("expired");
  headAt(expiration);
  network.next({ path: "gettransactioninfobyid", body: {} });
  network.next({ path: "gettransactioninfobyid", body: { Error: "NullPointerException" } });
  expect((await at(expiration + 30_001)).status).toBe("pending");
  await network.tron.mine();
  // The node lags behind, but the history service has the transfer.
  network.next({ path: "gettransactioninfobyid", body: {} });
  expect(await at(expiration + 30_001)).toMatchObject({ status: "confirmed", txHash: txID });
  expect(await waitForTronReceiptStatus("MAIN_NET", txID)).toBe("success");

  network.next({ path: "gettransactioninfobyid", status: 500, times: 2 });
  expect((await at(0)).status).toBe("confirmed");
  network.next({ path: "gettransactioninfobyid", status: 500, times: 3 });
  expect(await at(0)).toEqual({ status: "unknown", txHash: txID, rpcUnavailable: true });
});

test("the same calls read balances on EVM chains and on Tron", async () => {
  await network.evmNodes.pay({ chain: "bsc", to: me, amount: "12" });
  await network.tron.pay({ to: tronMe, amount: "13" });
  expect(await getNativeBalance("MAIN_NET", { network: "bnb-smart-chain", address: me })).toEqual({
    address: me,
    balance: 12n,
  });
  const onTron = { network: "tron", address: tronMe } as const;
  expect((await getNativeBalance("MAIN_NET", onTron)).balance).toBe(13n);
  expect(await getTokenBalance("MAIN_NET", onTron, { standard: "trc20" }, tronToken)).toEqual({
    address: tronMe,
    balance: 0n,
    decimals: 6,
  });
  await expect(
    getTokenBalance("MAIN_NET", onTron, { standard: "erc20" }, tronToken),
  ).rejects.toThrow("Unsupported asset standard in TRON");
});
