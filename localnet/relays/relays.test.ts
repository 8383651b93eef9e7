/*
 * Starts one local network, sends HTTP requests to its relays as a wallet would, and checks the
 * outcome in the answers and in what `network.control` says was paid. Requests are signed with a
 * fixed key and then progress in the background, so tests poll with `waitFor` until a status
 * appears. The tests share the network through one variable, which the helpers read at each call;
 * that lets the restart test swap in another network for a while. `control.reset()` runs before
 * each test, and the sender's USDT is paid after it.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { TronWeb } from "tronweb";
import { encodeFunctionData, erc20Abi, type Hex, maxUint256 } from "viem";
import { privateKeyToAccount } from "viem/accounts";
import { contractCall } from "../evm/contractCall";
import { FAUCET } from "../evm/genesis";
import { EVM_NETWORKS, TRANSFER_FORWARDER } from "../evm/networks";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createTestWallet } from "../testWallet";
import { TRON_FORWARDER, TRON_TOKENS } from "../tron/networks";
import { TRANSFER_REQUEST } from "./transfers";

let network: LocalNetwork;
beforeAll(async () => {
  network = await startLocalNetwork();
});
// The network outlives each test, so its state is reset here. The short pauses let transfers
// finish within the time that `waitFor` allows.
beforeEach(() => {
  const { control } = network;
  control.reset();
  control.transferRelay.change({ pause: 20 });
  void control.tronRelay.change({ pause: 20 });
});
afterAll(() => network.close());

/** Whatever the service returns. Each test knows what it requested. */
// oxlint-disable-next-line typescript/no-explicit-any
type Json = any;
const sendRequest = async (path: string, body?: object, headers?: Record<string, string>) => {
  // Without a body, `options` is undefined and `fetch` sends a GET.
  const options = body && { method: "POST", headers, body: JSON.stringify(body) };
  const answer = await fetch(`${network.origin}/net/main/${path}`, options);
  return { status: answer.status, body: (await answer.json()) as Json, headers: answer.headers };
};
/**
 * Resolves to the first value that passes. It sleeps 20 ms after each of up to 200 failed
 * attempts, so it gives up after about 4 seconds plus the time of the reads.
 */
async function waitFor<T>(read: () => Promise<T>, isDone: (value: T) => boolean): Promise<T> {
  for (let attempt = 0; attempt < 200; attempt += 1) {
    const value = await read();
    if (isDone(value)) return value;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error("The condition was never met.");
}

/**
 * Both relays' tests sign with this key, which gives an Ethereum address in one and a Tron address
 * in the other.
 */
const key = "11".repeat(32);
const friend: Hex = `0x${"22".repeat(20)}`;

describe("the transfer relay", () => {
  const relay = "gasless/transfer-gasless/api/v1";
  const me = privateKeyToAccount(`0x${key}`);
  // The first token in the list has to be USDT, since the request bodies name "usdt" and the
  // sender is paid in USDT.
  const token = EVM_NETWORKS.ethereum.main.tokens[0].address as Hex;
  const rpc = async (method: string, ...params: unknown[]) =>
    (await sendRequest("ethereum", { jsonrpc: "2.0", id: 1, method, params })).body as Json;
  const statusOf = async (id: string) =>
    (await sendRequest(`${relay}/transfers/${id}`)).body as Json;
  // A random key makes each call a new submission. Pass a key to repeat an earlier one.
  const post = (body: object, idempotency = String(Math.random())) =>
    sendRequest(`${relay}/transfers`, body, { "idempotency-key": idempotency });
  // Also stops when a new approval signature is required. That status isn't final, but the
  // transfer waits there for the sender, so polling on would time out.
  const ended = async (id: string) =>
    (
      await waitFor(
        () => statusOf(id),
        ({ status }) => /^(CONFIRMED|FAILED|EXPIRED|APPROVAL_SIG.*)$/.test(status),
      )
    ).status as string;

  // Builds a complete submission. By default it moves 2.5 USDT, fee included, and carries no
  // approval, which is enough only once the forwarder has an allowance.
  async function signed({ nonce = 0, amount = 2_500_000, approves = false, to = friend } = {}) {
    const { result: block } = await rpc("eth_getBlockByNumber", "latest", false);
    // Counts from the chain's clock, since tests move it. The 1200 seconds are why they move it by
    // 1300 to pass the deadline.
    const deadline = Number(block.timestamp) + 1200;
    const request = { from: me.address, to, tokenAddress: token, amount, nonce, deadline };
    // The signature covers these six fields but not the fee, which the relay passes to the
    // contract separately.
    const signature = await me.signTypedData({
      domain: {
        name: "TransferForwarder",
        version: "1",
        chainId: 1,
        verifyingContract: TRANSFER_FORWARDER,
      },
      types: {
        ForwardRequest: [
          { name: "from", type: "address" },
          { name: "to", type: "address" },
          { name: "tokenAddress", type: "address" },
          { name: "amount", type: "uint256" },
          { name: "nonce", type: "uint256" },
          { name: "deadline", type: "uint256" },
        ],
      },
      primaryType: "ForwardRequest",
      message: {
        ...request,
        amount: BigInt(amount),
        nonce: BigInt(nonce),
        deadline: BigInt(deadline),
      },
    });
    // The gas limit equals `APPROVAL_GAS`. Nonce 0 makes this valid only as the account's first
    // transaction, so one approval can be mined per chain. The gas price of 3 gwei is what the
    // test about fees plays against.
    const approval = await me.signTransaction({
      type: "legacy",
      chainId: 1,
      to: token,
      data: encodeFunctionData({
        abi: erc20Abi,
        functionName: "approve",
        args: [TRANSFER_FORWARDER, maxUint256],
      }),
      gas: 60_000n,
      gasPrice: 3_000_000_000n,
      nonce: 0,
    });
    // `amount` travels as a string, as the submission schema demands, while the nonce and deadline
    // stay numbers.
    return {
      chain: "ethereum",
      token: "usdt",
      gas_payment_method: "usdt",
      forward_request: { ...request, amount: String(amount) },
      signature,
      approval_transactions: approves ? [approval] : [],
    };
  }

  const eligibility = async () =>
    (await sendRequest(`${relay}/eligibility?chain=ethereum&from_address=${me.address}`))
      .body as Json;

  // This is 9 USDT in base units: enough for three default transfers, and one unit less than the
  // amount that the rejection test tries.
  beforeEach(() =>
    network.control.evmNodes.pay({ to: me.address, amount: "9000000", token: "USDT" }),
  );

  test("moves a sender's tokens after one free approval, and only once if the request is repeated", async () => {
    expect(await eligibility()).toMatchObject({ approval_sponsorship_reason: "ELIGIBLE" });
    const body = await signed({ approves: true });
    // Both requests are under way at once with the same idempotency key, so this also covers a
    // repeat that arrives before the first is answered.
    const [first, again] = await Promise.all([post(body, "one"), post(body, "one")]);
    expect(again.body).toEqual(first.body);
    expect(await ended(first.body.transfer_id)).toBe("CONFIRMED");
    expect(await eligibility()).toMatchObject({ approval_sponsorship_available: false });

    // Needs no approval, because the first one allowed the forwarder the maximum amount.
    const next = await post(await signed({ nonce: 1 }));
    expect(await ended(next.body.transfer_id)).toBe("CONFIRMED");
    // The fee comes out of the signed amount: 2,500,000 - 500,000 = 2,000,000 for the recipient.
    const paid = { to: friend, amount: "2000000", fee: "500000" };
    expect(await network.control.transferRelay.paid()).toMatchObject([paid, paid]);
    // With a new idempotency key this counts as another submission, but the request with nonce 0
    // has already been paid.
    expect((await post(body, "two")).body).toMatchObject({ code: "TRANSFER_NOT_SUBMITTABLE" });
  });

  test("rejects invalid transfers with the matching error codes", async () => {
    const good = await signed({ approves: true });
    const request = good.forward_request;
    const [approval = ""] = good.approval_transactions;
    // Replaces parts of a valid submission without signing again, so each call differs from the
    // valid one in just the part it names.
    const codeOf = async (change: object) => (await post({ ...good, ...change })).body.code;
    expect(await codeOf({ chain: "tron" })).toBe("UNSUPPORTED_CHAIN");
    expect(await codeOf({ token: "dai" })).toBe("UNSUPPORTED_TOKEN");
    // The amount no longer matches what was signed.
    expect(await codeOf({ forward_request: { ...request, amount: "3000000" } })).toBe(
      "TRANSFER_SIGNATURE_INVALID",
    );
    // The sender has no allowance yet, so a submission without an approval can't be carried out.
    expect(await codeOf({ approval_transactions: [] })).toBe("TRANSFER_NOT_SUBMITTABLE");
    // Puts another spender of equal length into the signed bytes, so the transaction still parses
    // but approves the wrong address. The replacement finds its target only if the constant is in
    // lowercase, as viem's output is.
    const changed = approval.replace(TRANSFER_FORWARDER.slice(2), friend.slice(2));
    expect(await codeOf({ approval_transactions: [changed] })).toBe("APPROVAL_TRANSACTION_INVALID");
    // One base unit more than the sender's balance of 9,000,000.
    expect((await post(await signed({ amount: 9_000_001, approves: true }))).body.code).toBe(
      "TRANSFER_NOT_SUBMITTABLE",
    );
    // The deadline is 1200 seconds after the block that `signed` read, so the unchanged submission
    // is now too late.
    network.control.evmNodes.moveClock({ seconds: 1300 });
    expect(await codeOf({})).toBe("EXPIRED");
    expect(await network.control.transferRelay.paid()).toEqual([]);
  });

  test("requires the current gas price, but in simulated weather accepts the lowest price and fee it quoted", async () => {
    const { evmNodes, transferRelay, weather } = network.control;
    // Changes what the relay charges and what the chain demands together, as if both had moved
    // after a quote.
    const change = (fee: string, baseFee: string) => {
      transferRelay.change({ fee });
      return evmNodes.changeFees({ baseFee });
    };
    // Asks for the gas price as well as the fee, since the relay has to have quoted both before it
    // can honor them. Only the assets are returned.
    const told = async () => {
      await sendRequest(`${relay}/rpc-info?chain=ethereum`);
      return (await sendRequest(`${relay}/assets`)).body.supported_other_assets;
    };
    // This quote comes before the weather begins, so it gives no protection: once the base fee is
    // 2.9 gwei, the approval's 3 gwei is refused.
    await told();
    await change("900000", "2900000000");
    const { code } = (await post(await signed({ approves: true }))).body;
    expect(code).toBe("APPROVAL_TRANSACTION_INVALID");

    // Back to cheap conditions, so that the quotes given during the weather are low ones.
    await change("500000", "1000000000");
    weather.begin({ seed: 1 });
    const assets = (await told()) as Json[];
    const { gasless_fee_value: fee } = assets.find(
      ({ chain, symbol }) => chain === "ethereum" && symbol === "USDT",
    );
    expect(Number(fee)).toBeLessThan(500_000);
    // The same rise as before, but the approval at 3 gwei now passes because a lower price was
    // quoted during the weather.
    await change("900000", "2900000000");
    const { transfer_id: id } = (await post(await signed({ approves: true }))).body;
    // Ending the weather doesn't change the transfer's fee, which was set when the relay accepted
    // it.
    weather.end();
    expect(await ended(id)).toBe("CONFIRMED");
    // The payment carries the quoted fee, not the 900,000 that applied when the transfer was
    // submitted.
    expect(await transferRelay.paid()).toMatchObject([{ fee }]);
  });

  test("its contract rejects missing allowances, wrong signatures, and expired requests", async () => {
    const { forward_request: request, signature } = await signed();
    // Calls the contract directly, so the relay's own checks can't answer first. The signature
    // stays the same whatever `change` replaces. If the call succeeded, there would be no `error`
    // to read and the test would fail.
    const forward = async (change = {}) => {
      const { data } = await contractCall(`function forward(${TRANSFER_REQUEST}, uint256, bytes)`, [
        { ...request, ...change },
        500_000n,
        signature,
      ]);
      const call = { from: FAUCET, to: TRANSFER_FORWARDER, data };
      return (await rpc("eth_call", call, "latest")).error.message as string;
    };
    // The unchanged request passes the signature check and fails only when the tokens are to be
    // moved, as nothing was approved.
    expect(await forward()).toContain("exceeds allowance");
    expect(await forward({ amount: 3_000_000 })).toContain("invalid signature");
    network.control.evmNodes.moveClock({ seconds: 1300 });
    await rpc("eth_getBlockByNumber", "latest", false);
    expect(await forward()).toContain("request is expired");
  });

  test("continues a transfer after a restart, and pays once", async () => {
    const state = mkdtempSync(path.join(tmpdir(), "local-network-"));
    // The helpers and `afterAll` use the `network` variable, so the shared network is kept here
    // and put back at the end.
    const former = network;
    network = await startLocalNetwork({ state });
    network.control.transferRelay.change({ pause: 20 });
    // Stops the transfer after its approval but before the payment is sent, which leaves the
    // payment to the restarted network.
    network.control.transferRelay.hold({ status: "RELAY_QUEUED" });
    // The payment in `beforeEach` went to the shared network. This one has its own chains, so the
    // sender needs tokens here too.
    await network.control.evmNodes.pay({ to: me.address, amount: "9000000", token: "USDT" });
    const { transfer_id: id } = (await post(await signed({ approves: true }))).body;
    // Closing earlier could interrupt the approval instead, and the test would no longer cover a
    // restart just before the payment.
    await waitFor(
      () => statusOf(id),
      ({ status }) => status === "RELAY_QUEUED",
    );
    await network.close();
    // The same directory brings back the chains and the transfer, so its id still works.
    network = await startLocalNetwork({ state });
    network.control.transferRelay.hold();
    expect(await ended(id)).toBe("CONFIRMED");
    expect(await network.control.transferRelay.paid()).toHaveLength(1);
    await network.close();
    rmSync(state, { recursive: true });
    network = former;
  });

  test("tests can make a transfer fail, need a new approval signature, or expire", async () => {
    const { transferRelay, evmNodes } = network.control;
    // Applies to the next transfer, and ends it before its approval is sent.
    transferRelay.endNext({ status: "FAILED", code: "RELAYER_UNAVAILABLE" });
    const first = (await post(await signed({ approves: true }))).body.transfer_id;
    expect(await ended(first)).toBe("FAILED");

    transferRelay.endNext({ status: "APPROVAL_SIGNATURE_REQUIRED" });
    // Nonce 0 again, for both the request and the approval, since the failed transfer used up
    // neither.
    const body = await signed({ approves: true });
    const second = (await post(body)).body.transfer_id;
    expect(await ended(second)).toBe("APPROVAL_SIGNATURE_REQUIRED");
    const { signature, approval_transactions } = body;
    // The same signatures do, as nothing was wrong with them. The chosen status applies once, so
    // the transfer then goes on normally.
    await sendRequest(`${relay}/transfers/${second}/approval-signature`, {
      signature,
      approval_transactions,
    });
    // `ended` would stop at once if the transfer still had the status APPROVAL_SIGNATURE_REQUIRED.
    await waitFor(
      () => statusOf(second),
      ({ status }) => status === "CONFIRMED",
    );

    // Keeps the payment from being sent while the clock passes the deadline. A transfer that is
    // already on the chain can't expire.
    transferRelay.hold({ status: "RELAY_QUEUED" });
    const third = (await post(await signed({ nonce: 1 }))).body.transfer_id;
    evmNodes.moveClock({ seconds: 1300 });
    transferRelay.hold();
    expect(await ended(third)).toBe("EXPIRED");
    // Of the three transfers, only the second was paid.
    expect(await transferRelay.paid()).toHaveLength(1);
  });

  test("pays a swap's deposit, but rejects a transfer that names the swap and pays someone else", async () => {
    const { swapRelay } = network.control;
    swapRelay.change({ pause: 20 });
    const { shortAddress: account } = await createTestWallet(network);
    // The order expects 2 USDT, which is what a default transfer of 2.5 USDT delivers after the
    // fee of 0.5.
    const order = await swapRelay.create({
      wallet: me.address,
      account,
      amount: "2",
      gas: "gasless_v2",
    });
    const reference = { type: "swap_order", id: order.id };
    // The sender, amount and signature are all in order; only the recipient differs from the
    // order's deposit address.
    const elsewhere = await post({ ...(await signed({ approves: true })), reference });
    expect(elsewhere.body.code).toBe("TRANSFER_NOT_SUBMITTABLE");
    // The approval can be used again, because the rejected transfer never sent it.
    const deposit = await signed({ approves: true, to: order.deposit as Hex });
    await post({ ...deposit, reference });
    const [paid] = await waitFor(
      async () => swapRelay.orders(),
      ([first]) => first?.status === "completed",
    );
    expect(paid?.source?.amount).toBe("2000000");
  });

  test("reports a recent block, going by the chain's own clock", async () => {
    // One day ahead, so an answer that used the machine's clock would be clearly off.
    network.control.evmNodes.moveClock({ seconds: 86_400 });
    for (const path of [`${relay}/rpc-info`, "swap-relay/swap/gasless/rpc-info"]) {
      const { body, headers } = await sendRequest(`${path}?chain=ethereum`);
      const date = Date.parse(headers.get("date") ?? "") / 1000;
      // Leaves 400 of the 86,400 seconds as slack.
      expect(date - Date.now() / 1000).toBeGreaterThan(86_000);
      // Wallets may compare the block's time with either value, so the header and the body have to
      // agree to the second.
      expect(date).toBe(body.queried_at);
      expect(body.queried_at - body.block_timestamp).toBeLessThan(5);
    }
    expect((await sendRequest(`${relay}/rpc-info?chain=tron`)).status).toBe(400);
  });
});

describe("the Tron relay", () => {
  const relay = "gasless/api/tron/v2";
  // A function, because `network` is still undefined while this block is being set up and may be
  // replaced later.
  const clientOf = () =>
    new TronWeb({ fullHost: `${network.origin}/net/main/tron`, privateKey: key });
  const me = TronWeb.address.fromPrivateKey(key) as string;
  const other = TronWeb.address.fromPrivateKey("22".repeat(32)) as string;
  // Here the sender also signs the fee, unlike in the Ethereum relay's request.
  const types = {
    ForwardRequest: [
      { name: "from", type: "address" },
      { name: "to", type: "address" },
      { name: "amount", type: "uint256" },
      { name: "fee", type: "uint256" },
      { name: "nonce", type: "uint256" },
      { name: "deadline", type: "uint256" },
    ],
  };
  const domain = {
    name: "USDTForwarder",
    version: "2",
    chainId: 728126428,
    verifyingContract: TRON_FORWARDER,
  };
  // Takes the path of an approval or a transfer, since both report "pending" until they are
  // settled.
  const ended = (path: string) =>
    waitFor(
      async () => (await sendRequest(`${relay}/${path}`)).body.data as Json,
      ({ status }) => status !== "pending",
    );

  // `change` is applied before signing, so the result is validly signed whatever it contains. The
  // `id` is the hash of the typed data, under which the relay reports the transfer.
  function signed(nonce: string, change = {}) {
    const deadline = String(Math.floor(Date.now() / 1000) + 540);
    const request = { from: me, to: other, amount: "2500000", fee: "500000", nonce, deadline };
    const message = { ...request, ...change };
    const signature = clientOf().trx.signTypedData(domain, types, message, key);
    const id = clientOf().utils._TypedDataEncoder.hash(domain, types, message);
    return { id, request: message, signature };
  }

  // Approves the forwarder as a wallet would: the node builds the transaction, the sender signs
  // it, and the relay broadcasts it. The fee limit has to equal the relay's `APPROVAL_FEE_LIMIT`
  // exactly.
  async function approve() {
    const client = clientOf();
    const { transaction } = await client.transactionBuilder.triggerSmartContract(
      TRON_TOKENS.main,
      "approve(address,uint256)",
      { feeLimit: 20_000_000 },
      [
        { type: "address", value: TRON_FORWARDER },
        { type: "uint256", value: String(maxUint256) },
      ],
      me,
    );
    // Has to come before signing, because a new expiration changes the raw data and thus the
    // transaction's id.
    const longer = await client.transactionBuilder.extendExpiration(transaction, 540);
    const { txID, raw_data_hex, signature } = await client.trx.sign(longer, key);
    // Tron transactions hold a list of signatures, and the relay takes just the one.
    const body = { txId: txID, rawDataHex: raw_data_hex, signature: signature[0] };
    const { data } = (await sendRequest(`${relay}/approve`, body)).body;
    return ended(`approve/${data.txId}`);
  }

  beforeEach(async () => {
    // Comes before the payment, so that the sender ends up with USDT but no TRX.
    network.control.tron.change({ welcomeCoins: false });
    await network.control.tron.pay({ to: me, amount: "9000000", token: "USDT" });
  });

  test("moves USDT for a sender without TRX, and only once if the request is repeated", async () => {
    const { tronRelay } = network.control;
    // The forwarder has no allowance yet.
    const early = (await sendRequest(`${relay}/forward`, signed("7"))).body;
    expect(early).toMatchObject({ code: 10002 });
    expect(await approve()).toMatchObject({ status: "included" });

    // Holds the transfer so that it's surely unfinished when the same sender submits another,
    // which gets 10003.
    tronRelay.hold({ hold: true });
    const body = signed("7");
    expect((await sendRequest(`${relay}/forward`, body)).body).toMatchObject({ code: 0 });
    expect((await sendRequest(`${relay}/forward`, signed("8"))).body).toMatchObject({
      code: 10003,
    });
    tronRelay.hold({ hold: false });
    const { txId } = await ended(`forward/${body.id}`);
    // The repeat is answered with the same id even after the transfer is on the chain, and the
    // next check finds a single payment.
    expect((await sendRequest(`${relay}/forward`, body)).body.data).toEqual({ id: body.id });
    expect(await tronRelay.paid()).toMatchObject([{ hash: txId, to: other, amount: "2000000" }]);
    const listed = await sendRequest(`tron/v1/accounts/${other}/transactions/trc20`);
    expect(listed.body.data).toMatchObject([{ transaction_id: txId, value: "2000000" }]);

    // Another amount gives another id and a valid signature, but nonce 7 is already used.
    const used = signed("7", { amount: "2600000" });
    expect((await sendRequest(`${relay}/forward`, used)).body).toMatchObject({ code: 10001 });
    // The id has to be the hash of the request that it comes with.
    expect(
      (await sendRequest(`${relay}/forward`, { ...body, id: `0x${"0".repeat(64)}` })).body.code,
    ).toBe(10001);
    expect((await sendRequest(`${relay}/forward/0x00`)).status).toBe(404);
  });

  test("tests can have a transfer rejected, and change the fee", async () => {
    const { tronRelay } = network.control;
    await approve();
    tronRelay.endNext({ status: "rejected" });
    const refused = signed("1");
    await sendRequest(`${relay}/forward`, refused);
    // An exact comparison: a rejected transfer has no `txId`.
    expect(await ended(`forward/${refused.id}`)).toEqual({ status: "rejected" });

    await tronRelay.change({ fee: "700000" });
    // The fee is part of what is signed, so the request has to name the new one. The recipient
    // gets 2,500,000 - 700,000 = 1,800,000.
    const dearer = signed("2", { fee: "700000" });
    await sendRequest(`${relay}/forward`, dearer);
    expect(await ended(`forward/${dearer.id}`)).toMatchObject({ status: "included" });
    expect(await tronRelay.paid()).toMatchObject([{ amount: "1800000", fee: "700000" }]);
  });
});
