// Tests Solana end to end against the local network's ledger, which checks signatures, blockhashes, fees, and rent like
// real nodes.
import { ed25519 } from "@noble/curves/ed25519.js";
import { hexToBytes, utf8ToBytes } from "@noble/hashes/utils.js";
import { encodeSolanaAddress } from "@/base/addresses/solanaAddress";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import {
  broadcastCachedSolanaTransfer,
  type CachedSolanaTransfer,
  isSolanaTransferSettled,
} from "./solanaBroadcast";
import { clearSolanaParsedTransactionCache, getSolanaTransactions } from "./solanaHistory";
import { signSolanaTransfer } from "./solanaMessage";
import { getSolanaTransactionOutcome } from "./solanaOutcome";
import {
  getSolanaLatestBlockhash,
  getSolanaNativeBalance,
  getSolanaTransactionReceiptWithFallback,
} from "./solanaReads";
import { resetSolanaClusterChecks, solanaRpc } from "./solanaRpc";
import { assessSolanaTransfer, getSolanaTransferFee } from "./solanaTransfer";

const network = localNetwork();
const MODE = "MAIN_NET";
const KEY = "4f".repeat(32);
const addressOf = (key: string) => encodeSolanaAddress(ed25519.getPublicKey(hexToBytes(key)));
const mine = addressOf(KEY);
const other = addressOf("2a".repeat(32));

beforeEach(async () => {
  await loadMainNetConfig();
  resetSolanaClusterChecks();
  clearSolanaParsedTransactionCache();
  network.solana.change({ welcomeCoins: false });
  network.solana.pay({ to: mine, lamports: "3000000" });
});

const balanceOf = async (address: string) => (await getSolanaNativeBalance(MODE, address)).balance;
const outcomeOf = ({ signature, lastValidBlockHeight }: CachedSolanaTransfer) =>
  getSolanaTransactionOutcome(MODE, signature, lastValidBlockHeight);
const sends = () => network.calls({ method: "sendTransaction" }).length;

async function sign(lamports: bigint, memo?: Uint8Array): Promise<CachedSolanaTransfer> {
  const { blockhash: recentBlockhash, lastValidBlockHeight } = await getSolanaLatestBlockhash(MODE);
  const signed = signSolanaTransfer(
    { from: mine, to: other, lamports, recentBlockhash, memo },
    KEY,
  );
  return { ...signed, lastValidBlockHeight, submittedSignature: null, mayBeInFlight: false };
}

test("a transfer whose response is lost is paid once, and its receipt, outcome, and history are correct", async () => {
  const plan = { from: mine, to: other, amount: 1_000_000n };
  expect(await assessSolanaTransfer(MODE, plan)).toEqual({
    fee: 6000n,
    rentExemptMinimum: 890_880n,
    senderBalance: 3_000_000n,
    check: "ok",
  });
  const kept = await sign(1_000_000n);
  network.next({ method: "sendTransaction", drop: true });
  await expect(broadcastCachedSolanaTransfer(MODE, kept)).rejects.toMatchObject({
    reason: "transient",
    dropSignedTransaction: false,
  });
  expect(kept).toMatchObject({ mayBeInFlight: true, submittedSignature: null });
  expect(await broadcastCachedSolanaTransfer(MODE, kept)).toBe(kept.signature);
  expect(await broadcastCachedSolanaTransfer(MODE, kept)).toBe(kept.signature);
  expect(sends()).toBe(2);

  expect(await balanceOf(mine)).toBe(1_994_000n);
  expect(await balanceOf(other)).toBe(1_000_000n);
  expect(await isSolanaTransferSettled(MODE, kept)).toBe(true);
  expect(
    await getSolanaTransactionReceiptWithFallback(MODE, { hash: kept.signature }),
  ).toMatchObject({ status: "SUCCESS", fee: 6000 });
  const { signature: txHash } = kept;
  expect(await outcomeOf(kept)).toEqual({ status: "confirmed", txHash, fee: 6000 });
  const { txs, rawCount } = await getSolanaTransactions(MODE, mine);
  expect(rawCount).toBe(2);
  expect(txs).toMatchObject([
    { txId: kept.signature, transferType: "send", from: mine, to: other, value: "1000000" },
    { transferType: "receive", to: mine, value: "3000000", status: "SUCCESS" },
  ]);
});

test("a transfer that the network loses is kept until it can no longer go through", async () => {
  network.solana.lose();
  const kept = await sign(1_000_000n);
  await broadcastCachedSolanaTransfer(MODE, kept);
  const receipt = await getSolanaTransactionReceiptWithFallback(MODE, { hash: kept.signature });
  expect(receipt).toEqual({ status: "unconfirm", fee: 0, blockNumber: -1 });
  expect(await isSolanaTransferSettled(MODE, kept)).toBe(false);
  expect((await outcomeOf(kept)).status).toBe("pending");

  // Its blockhash has expired, but the last block that could include it isn't final yet.
  network.solana.mine({ count: 160 });
  const again = { ...kept, submittedSignature: null };
  await expect(broadcastCachedSolanaTransfer(MODE, again)).rejects.toMatchObject({
    reason: "expired",
    dropSignedTransaction: false,
  });
  network.solana.mine({ count: 40 });
  await expect(broadcastCachedSolanaTransfer(MODE, again)).rejects.toMatchObject({
    reason: "expired",
    dropSignedTransaction: true,
  });
  expect(await isSolanaTransferSettled(MODE, kept)).toBe(true);
  expect((await outcomeOf(kept)).status).toBe("expired");
  // The height must be read first. Otherwise, the last block that can include the transfer might come between the two
  // reads.
  const asked = network.calls().map(({ method }) => method);
  expect(asked.slice(-3)).toEqual([
    "getBlockHeight",
    "getSignatureStatuses",
    "getSignatureStatuses",
  ]);
  expect(await balanceOf(mine)).toBe(3_000_000n);
});

test("a transfer that went through counts as sent even after its blockhash has expired and the node has forgotten it", async () => {
  const kept = await sign(1_000_000n);
  await broadcastCachedSolanaTransfer(MODE, kept);
  network.solana.mine({ count: 200 });
  const again = { ...kept, submittedSignature: null };
  const forgotten = { jsonrpc: "2.0", id: 1, result: { value: [null] } };
  network.next({ method: "getSignatureStatuses", body: forgotten });
  expect(await broadcastCachedSolanaTransfer(MODE, again)).toBe(kept.signature);
  expect(await balanceOf(other)).toBe(1_000_000n);
});

test.each([
  ["senderBelowRent", 2_500_000n],
  ["recipientBelowRent", 500_000n],
  ["insufficientFunds", 3_000_000n],
])(
  "a rejected transfer is dropped, unless an earlier attempt may have arrived: %s",
  async (reason, lamports) => {
    await expect(broadcastCachedSolanaTransfer(MODE, await sign(lamports))).rejects.toMatchObject({
      reason,
      dropSignedTransaction: true,
      detail: expect.stringContaining("Transaction simulation failed"),
    });
    const inDoubt = { ...(await sign(lamports)), mayBeInFlight: true };
    await expect(broadcastCachedSolanaTransfer(MODE, inDoubt)).rejects.toMatchObject({
      reason,
      dropSignedTransaction: false,
    });
  },
);

test("the fee for a transfer with a memo includes the memo's compute units", async () => {
  const memo = utf8ToBytes("=:BTC.BTC:bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu");
  expect(await getSolanaTransferFee(MODE, { from: mine, to: other, memo })).toBe(205_000n);
  await broadcastCachedSolanaTransfer(MODE, await sign(1_000_000n, memo));
  expect(await balanceOf(mine)).toBe(1_795_000n);
});

test("history is paged without gaps, and each transaction is read once", async () => {
  for (let i = 1; i <= 7; i += 1) network.solana.pay({ to: mine, lamports: `${i}` });
  const first = await getSolanaTransactions(MODE, mine, { limit: 5 });
  expect(first.oldestRawTimestamp).toBe(Date.parse(first.txs.at(-1)!.blockTimestamp!));
  expect(first.txs.map(({ value }) => value)).toEqual(["7", "6", "5", "4", "3"]);
  const second = await getSolanaTransactions(MODE, mine, {
    limit: 5,
    before: first.oldestSignature,
  });
  expect(second.txs.map(({ value }) => value)).toEqual(["2", "1", "3000000"]);
  await getSolanaTransactions(MODE, mine);
  expect(network.calls({ method: "getTransaction" })).toHaveLength(8);
});

test("a node on another cluster is never used", async () => {
  const { serverConfig, setServerConfig } = useServerConfigStore.getState();
  const { otherAssets } = serverConfig!;
  const solanaMainnetRpcUrl = otherAssets!.solanaDevnetRpcUrl;
  setServerConfig({ ...serverConfig!, otherAssets: { ...otherAssets, solanaMainnetRpcUrl } });
  await expect(balanceOf(mine)).rejects.toThrow("UNSUPPORTED_CHAIN");
  await expect(balanceOf(mine)).rejects.toThrow("UNSUPPORTED_CHAIN");
  expect(network.calls({ method: "getBalance" })).toHaveLength(0);
});

test("an invalid response isn't mistaken for a balance of 0 or a sent transfer", async () => {
  const kept = await sign(1_000_000n);
  network.next({ method: "getBalance", body: { jsonrpc: "2.0", id: 1, result: {} } });
  await expect(balanceOf(mine)).rejects.toThrow("Invalid Solana balance response");
  network.next({ method: "sendTransaction", body: { jsonrpc: "2.0", id: 1 } });
  await expect(broadcastCachedSolanaTransfer(MODE, kept)).rejects.toMatchObject({
    reason: "transient",
  });
});

test("errors say what went wrong, and a request to a busy node is retried", async () => {
  const failure = () => solanaRpc(MODE, "getBlockHeight", []).catch((error: unknown) => error);
  await solanaRpc(MODE, "getBlockHeight", []);
  network.next({ method: "getBlockHeight", status: 503 });
  expect(await failure()).toMatchObject({
    message: "Solana RPC getBlockHeight failed (503)",
    status: 503,
    code: undefined,
  });
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  const busy = { code: -32005, message: "Node is behind" };
  network.next({ method: "getBlockHeight", rpcError: busy });
  expect(await solanaRpc(MODE, "getBlockHeight", [])).toEqual(expect.any(Number));
  network.next({ method: "getBlockHeight", drop: true });
  expect(await failure()).toMatchObject({ message: "Solana RPC getBlockHeight failed (network)" });
});
