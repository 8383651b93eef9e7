// Pays buy orders on the local network, in the coins of all six chains. Even if a response gets lost, an order must be
// paid at most once.
import { ed25519 } from "@noble/curves/ed25519.js";
import { secp256k1 } from "@noble/curves/secp256k1.js";
import { hexToBytes } from "@noble/hashes/utils.js";
import { getAddress } from "@scure/btc-signer";
import { TronWeb } from "tronweb";
import { privateKeyToAddress } from "viem/accounts";
import { encodeSolanaAddress } from "@/base/addresses/solanaAddress";
import { zcashP2pkhAddress } from "@/base/addresses/zcashAddress";
import { getNativeBalance } from "@/otherassets/chains/balances";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { createTestWallet } from "../../../../localnet/testWallet";
import { makeRequestSigner } from "../../relay/requestSigning";
import { getThorchainOrder } from "../relay/thorchainClient";
import { getThorchainCoinMeta } from "../relay/thorchainCoins";
import type { ThorchainOrder } from "../relay/thorchainOrder";
import { useThorchainOrderCacheStore } from "../relay/useThorchainOrderCacheStore";
import { quoteThorchainDeposit } from "./depositAdapter";
import { depositOfOrder, isThorchainCoinDepositInFlight } from "./depositRecords";
import { payCoinDeposit } from "./payCoinDeposit";
import { syncCoinDeposits } from "./syncCoinDeposits";
import { useThorchainDepositStore } from "./useThorchainDepositStore";

const network = localNetwork();
const origin = process.env.EXPO_PUBLIC_LOCAL_NETWORK!;
const MODE = "MAIN_NET";
/**
 * One 32-byte key serves both curves, as a secp256k1 private key and as an Ed25519 seed, so a
 * single `privateKey` can pay on all six chains.
 */
const KEY = "4f".repeat(32);
const key = hexToBytes(KEY);
const signer = makeRequestSigner(false, KEY);
const evm = privateKeyToAddress(`0x${KEY}`);

/**
 * `post` describes the request that broadcasts a transaction on the chain. Tests spread it into
 * `network.next` to make just that request fail. JSON-RPC chains are matched by the method's name,
 * the others by path.
 */
type Chain = { address: string; post: { path?: string; method?: string } };
const CHAINS = {
  ethereum: { address: evm, post: { method: "eth_sendRawTransaction" } },
  bsc: { address: evm, post: { method: "eth_sendRawTransaction" } },
  bitcoin: { address: getAddress("wpkh", key)!, post: { path: "/bitcoin/tx", method: "POST" } },
  solana: {
    address: encodeSolanaAddress(ed25519.getPublicKey(key)),
    post: { method: "sendTransaction" },
  },
  tron: {
    address: TronWeb.address.fromPrivateKey(KEY) as string,
    post: { path: "/wallet/broadcasttransaction" },
  },
  zcash: {
    address: zcashP2pkhAddress(secp256k1.getPublicKey(key, true), "mainnet"),
    post: { path: "/zcash/api/v2/sendtx", method: "POST" },
  },
} satisfies Record<string, Chain>;
/**
 * `satisfies` checks the entries without widening the keys, so this is a union of the six chain
 * names.
 */
type Name = keyof typeof CHAINS;

let account = "";

// The wallets are the same in every test, so saved deposits and cached orders are cleared.
// Otherwise a deposit left over from one test could affect payments in the next.
beforeEach(async () => {
  await loadMainNetConfig();
  network.thorchain.change({ pause: 20 });
  useThorchainDepositStore.setState({ deposits: {} });
  useThorchainOrderCacheStore.setState({ orders: {} });
  account = (await createTestWallet({ origin })).shortAddress;
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
});
// Also undoes the clock that one test sets an hour ahead.
afterEach(() => jest.restoreAllMocks());

const read = (id: string) => getThorchainOrder(MODE, signer, id);

async function makeOrder(chain: Name, amount?: string): Promise<ThorchainOrder> {
  const { address } = CHAINS[chain];
  // Requesting an address's balance makes the local network give it test coins.
  await getNativeBalance(MODE, { network: getThorchainCoinMeta(chain)!.walletNetwork, address });
  const about = { chain, amount, owner: evm, wallet: address, account };
  const made = await network.thorchain.create(about);
  // The order is read back through the app's own client, so tests start from what `payCoinDeposit`
  // would normally be given.
  return read((made as { id: string }).id);
}

/**
 * The wallet follows from the order's chain. `more` is spread last, so a test can replace the
 * account or add the fee that the user saw.
 */
const pay = (order: ThorchainOrder, more: { accountAddress?: string; shownFee?: bigint } = {}) =>
  payCoinDeposit({
    networkMode: MODE,
    accountAddress: account,
    order,
    signer,
    wallet: { address: CHAINS[order.coin_chain as Name].address, privateKey: KEY },
    ...more,
  });

const sync = () =>
  syncCoinDeposits(
    MODE,
    Object.values(CHAINS).map(({ address }) => address),
    signer,
  );

/**
 * Polls up to 400 times with 25 ms in between, so it waits for at least 10 seconds before it
 * fails.
 */
async function waitForStatus(id: string, status: string): Promise<ThorchainOrder> {
  for (let attempts = 0; attempts < 400; attempts += 1) {
    const order = await read(id);
    if (order.status === status) return order;
    await new Promise((resolve) => setTimeout(resolve, 25));
  }
  throw new Error(`The order never reached "${status}"`);
}

/**
 * The result when a deposit was signed but it's unclear whether it arrived. `payCoinDeposit`
 * resolves with a failure here instead of rejecting.
 */
const UNKNOWN = { failure: { key: "otherAssets:swap.nvtGas.errors.unknown" } };

test.each(Object.keys(CHAINS) as Name[])(
  "on %s, an order is paid once and completes, even if the response to its deposit is lost",
  async (chain) => {
    const order = await makeOrder(chain);
    // The transaction reaches the chain, and only the response is lost. The wallet can't tell this
    // from a deposit that never arrived.
    network.next({ ...CHAINS[chain].post, drop: true });
    expect(await pay(order)).toMatchObject(UNKNOWN);
    // The record exists although the payment reported a failure. Its hash is what the second
    // attempt is compared with.
    const { txHash } = depositOfOrder(order.id)!;
    if (chain === "bitcoin" || chain === "zcash") network[chain].mine();
    // The second attempt must return the first one's hash. A newly signed payment would show up as
    // a different hash or as a second entry in the payments below.
    expect(await pay(order)).toEqual({ txHash });
    await sync();
    expect(depositOfOrder(order.id)).toMatchObject({ submitted: true, txHash });
    await waitForStatus(order.id, "completed");
    // `toMatchObject` also compares the length of arrays, so a second payment would fail this.
    expect(await network.thorchain.payments({ id: order.id })).toMatchObject([{ hash: txHash }]);
  },
);

// On these chains, part of what a transfer needs has to be recovered from `serialized`: the
// outpoints on Bitcoin, the expiration on Tron, and the raw transaction on Zcash.
test.each(["bitcoin", "zcash", "tron"] as const)(
  "a deposit saved by an older version can be resumed on %s",
  async (chain) => {
    const order = await makeOrder(chain);
    // The old record won't name its wallet or network. The repository looks both up in the cached
    // order, so the order has to be there.
    useThorchainOrderCacheStore.getState().upsert(MODE, order);
    network.next({ ...CHAINS[chain].post, status: 503 });
    await pay(order);
    const { orderId, txHash, serialized } = depositOfOrder(order.id)!;
    // Only these four fields are kept. Without `network`, the record counts as incomplete and
    // `completeOldRecords` fills in the rest.
    const deposits = { [orderId]: { orderId, txHash, serialized, mayBeInFlight: true } };
    useThorchainDepositStore.setState({ deposits });
    await sync();
    expect(await pay(order)).toEqual({ txHash });
    expect(await network.thorchain.payments({ id: order.id })).toHaveLength(1);
  },
);

test("nothing is signed if the order is for another account or the relay's instructions don't match it", async () => {
  const order = await makeOrder("ethereum");
  const changed = { failure: { key: "trade:form.errors.assetMismatch" } };
  expect(await pay(order, { accountAddress: "kel0100somebody" })).toMatchObject(changed);
  // Each entry changes one field of otherwise valid instructions; dots lead into nested fields. A
  // changed value no longer equals the order's amounts, and a changed destination or limit no
  // longer equals the memo's third or fourth part.
  const wrong = [
    { "decoded.vault": evm },
    { value: "1" },
    { "decoded.destination_deposit_address": evm },
    { "decoded.limit_1e8": "1" },
  ];
  for (const instruction of wrong) {
    network.thorchain.wish({ id: order.id, instruction });
    expect(await pay(order)).toMatchObject(changed);
  }
  // No record was saved, so a later attempt starts afresh.
  expect(depositOfOrder(order.id)).toBeUndefined();
});

test("a Bitcoin deposit that never arrived isn't sent again shortly before its order expires, and the wallet gives up on it afterwards", async () => {
  const order = await makeOrder("bitcoin");
  network.next({ ...CHAINS.bitcoin.post, status: 503 });
  expect(await pay(order)).toMatchObject(UNKNOWN);
  // 60 seconds are less than the 90 that `MIN_TIME_LEFT_MS` requires. The failure is still the
  // unknown one and not "expired", since a signed deposit already exists.
  network.thorchain.wish({ id: order.id, secondsLeft: 60 });
  expect(await pay(order)).toMatchObject(UNKNOWN);
  await sync();
  // The order hasn't ended yet, so the deposit must still count as in flight.
  expect(depositOfOrder(order.id)?.isGivenUp).toBeFalsy();
  expect(isThorchainCoinDepositInFlight(depositOfOrder(order.id), order.status)).toBe(true);
  network.thorchain.wish({ id: order.id, secondsLeft: 0 });
  useThorchainOrderCacheStore.getState().upsert(MODE, await waitForStatus(order.id, "expired"));
  await sync();
  expect(depositOfOrder(order.id)).toMatchObject({ isGivenUp: true });
  // All three conditions now hold: the order's status is final, the wallet has given up, and the
  // deposit was never seen as sent.
  expect(isThorchainCoinDepositInFlight(depositOfOrder(order.id), "expired")).toBe(false);
  expect(await network.thorchain.payments({ id: order.id })).toEqual([]);
});

test("nothing is sent if the Bitcoin fee has risen since it was shown", async () => {
  const order = await makeOrder("bitcoin");
  const amount = BigInt(order.amount_in!);
  const { address } = CHAINS.bitcoin;
  // A function, because the fee has to be quoted again after the rate changes.
  const quote = async () =>
    (await quoteThorchainDeposit("bitcoin", { networkMode: MODE, address, amount })).fee;
  const shownFee = await quote();
  network.bitcoin.changeFees({ rate: 20 });
  expect(await pay(order, { shownFee })).toMatchObject({
    failure: { key: "otherAssets:send.bitcoinFeeRisen" },
  });
  expect(depositOfOrder(order.id)).toBeUndefined();
  // The same order can be paid once the user has seen the higher fee, so the refusal left nothing
  // behind that blocks it.
  expect(await pay(order, { shownFee: await quote() })).toHaveProperty("txHash");
  network.bitcoin.changeFees();
});

test("a deposit that did arrive is reported until the relay accepts the report, even if the wallet has given up on it", async () => {
  const order = await makeOrder("solana");
  network.next({ ...CHAINS.solana.post, drop: true });
  expect(await pay(order)).toMatchObject(UNKNOWN);
  network.thorchain.wish({ id: order.id, secondsLeft: 0 });
  useThorchainOrderCacheStore.getState().upsert(MODE, await waitForStatus(order.id, "expired"));
  // Forces the state in which the wallet has given up, although the transaction did reach the
  // chain.
  const deposit = { ...depositOfOrder(order.id)!, isGivenUp: true };
  useThorchainDepositStore.getState().replace(deposit);
  // The first report to the relay fails, so the first sync must leave the deposit unsubmitted and
  // the second must report it again.
  network.next({ path: "/customer-deposit", method: "POST", status: 503 });
  await sync();
  expect(depositOfOrder(order.id)?.submitted).toBeFalsy();
  await sync();
  expect(depositOfOrder(order.id)).toMatchObject({ submitted: true });
  // The deposit was reported after the order had expired, so the coins are returned instead of
  // swapped.
  await waitForStatus(order.id, "coin_refunded");
});

test("an expired order's deposit that the relay doesn't find is reported again later, but not right away", async () => {
  const order = await makeOrder("solana");
  const report = { path: "/customer-deposit", method: "POST" };
  expect(await pay(order)).toHaveProperty("txHash");
  network.thorchain.wish({ id: order.id, secondsLeft: 0 });
  useThorchainOrderCacheStore.getState().upsert(MODE, await waitForStatus(order.id, "expired"));
  // The relay answers that it can't find the deposit, which must not be taken as an accepted
  // report.
  network.next({ ...report, status: 409, body: { code: "deposit_not_found" } });
  await sync();
  await sync();
  // Two syncs in a row lead to a single report, so the second one didn't repeat it.
  expect(network.calls(report)).toHaveLength(1);
  expect(depositOfOrder(order.id)?.submitted).toBeFalsy();
  // Moves the clock ahead by 3,600,000 ms, which is one hour, so the next sync may report again
  // without the test having to wait.
  const later = performance.now() + 3_600_000;
  jest.spyOn(performance, "now").mockReturnValue(later);
  await sync();
  expect(depositOfOrder(order.id)).toMatchObject({ submitted: true });
  await waitForStatus(order.id, "coin_refunded");
});

test("an order that's about to expire isn't paid", async () => {
  const order = await makeOrder("tron");
  // 60,000 ms are left and `MIN_TIME_LEFT_MS` is 90,000, so `checkDeposit` throws "expired", which
  // is shown as an expired quote.
  network.thorchain.wish({ id: order.id, secondsLeft: 60 });
  expect(await pay(order)).toMatchObject({ failure: { key: "trade:form.errors.quoteExpired" } });
});

test.each(Object.keys(CHAINS) as Name[])(
  "the user is told if the balance is too low on %s",
  async (chain) => {
    network.thorchain.change({ most: 1e12 });
    const order = await makeOrder(chain, "90000");
    // The message needs the coin's symbol, which `depositFailureText` adds as `token`.
    expect(await pay(order)).toMatchObject({
      failure: {
        key: "otherAssets:swap.errors.insufficientTokenBalance",
        values: { token: order.coin?.symbol },
      },
    });
    // The failure comes before anything is saved, so the order isn't blocked by a deposit that was
    // never made.
    expect(depositOfOrder(order.id)).toBeUndefined();
  },
);
