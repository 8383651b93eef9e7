/*
 * Runs the swap relay end to end on a local network that is started anew for each test. Orders
 * come from a signed request or directly from the network's controls, deposits are paid on the
 * simulated chains, and the tests then poll the relay until the order reaches a status. The
 * helpers share the current network and one key, which controls both the EVM and the Tron wallet.
 * They can only be used after startNetwork has finished, and they follow along when a test
 * restarts the network.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { TronWeb } from "tronweb";
import {
  encodeFunctionData,
  erc20Abi,
  type Hex,
  hexToBytes,
  maxUint256,
  sha256,
  toBytes,
} from "viem";
import { privateKeyToAccount } from "viem/accounts";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createTestWallet } from "../testWallet";

/**
 * Helpers read this at the time of the call. Controls taken from it before a restart belong to the
 * closed network.
 */
let network: LocalNetwork;
/** The user's account on the main chain. */
let account: string;
const key = "11".repeat(32);
const evm = privateKeyToAccount(`0x${key}`);
const tron = TronWeb.address.fromPrivateKey(key) as string;

/**
 * Given a state directory, a second start with the same one continues with the saved orders.
 */
const startNetwork = async (state?: string) => {
  network = await startLocalNetwork({ state });
  const { control } = network;
  control.swapRelay.change({ pause: 20 });
  // Without welcome coins the wallets hold only what a test pays them, so the tests can rely on
  // exact balances and transfer lists.
  control.evmNodes.change({ welcomeCoins: false });
  control.tron.change({ welcomeCoins: false });
};
beforeEach(async () => {
  await startNetwork();
  account = (await createTestWallet(network)).shortAddress;
});
afterEach(() => network.close());

/** Whatever the service returns. Each test knows what it requested. */
// oxlint-disable-next-line typescript/no-explicit-any
type Json = any;
type Signer = "evm" | "tron" | "none";

/**
 * Signs for Tron only if asked, and with the EVM account otherwise. For "none" the signature is
 * made too, but sendRequest leaves it out.
 */
async function sign(message: string, type: Signer): Promise<string> {
  const client = new TronWeb({ fullHost: network.origin, privateKey: key });
  const signature = type === "tron" ? client.trx.signMessageV2(message, key) : undefined;
  return signature ?? evm.signMessage({ message });
}

/**
 * Sends a request as a wallet would: it builds the text to sign, signs it, and puts the result
 * into the authorization header.
 */
async function sendRequest(
  method: "GET" | "POST",
  where: string,
  body?: object,
  type: Signer = "evm",
) {
  // The same string is hashed and sent. Serializing the body twice could give different bytes and
  // a hash that doesn't match.
  const rawBody = body && JSON.stringify(body);
  const issuedAt = new Date().toISOString();
  // The signed path doesn't include the query.
  const [pathname = "", query] = where.split("?");
  const recipient = new URLSearchParams(query).get("recipient");
  // A recipient in the query selects the history message, which names the wallet instead of the
  // method, path and body.
  const message = recipient
    ? ["KelvSwap History Request v1", "domain=localhost", `recipient=${recipient}`]
    : [
        "KelvSwap Request v1",
        "domain=localhost",
        `method=${method}`,
        `path=${pathname}`,
        `bodyHash=${rawBody ? sha256(toBytes(rawBody)).slice(2) : ""}`,
      ];
  // The time is the last line of both messages, and the header must repeat the same value for the
  // signature to match.
  const signature = await sign([...message, `issuedAt=${issuedAt}`].join("\n"), type);
  const base64 = Buffer.from(hexToBytes(signature as Hex)).toString("base64");
  const authorization = `KelvSwap-Sig v1; addressType=${type}; issuedAt=${issuedAt}; signature=${base64}`;
  // Spreading false adds nothing, so an unsigned request has no authorization header at all.
  const headers = { "content-type": "application/json", ...(type !== "none" && { authorization }) };
  const address = `${network.origin}/net/main/swap-relay${where}`;
  const post = { method: "POST", headers, body: rawBody };
  const answer = await fetch(address, method === "POST" ? post : { headers });
  return { status: answer.status, body: (await answer.json()) as Json };
}

/**
 * Reads without a signature, so it works for orders of either wallet.
 */
const orderOf = async (id: string) =>
  (await sendRequest("GET", `/swap/${id}`, undefined, "none")).body.order;
/**
 * Polls until the value picked by read matches. Wait only for statuses at which an order rests,
 * since one that passes between two polls is missed.
 */
async function waitForStatus(
  id: string,
  status = "completed",
  read = (order: Json) => order.status,
) {
  // 300 attempts with 20 ms between them allow about 6 seconds, plus the time of the requests.
  for (let attempt = 0; attempt < 300; attempt += 1) {
    const order = await orderOf(id);
    if (read(order) === status) return order;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error(`The order never reached "${status}".`);
}
/**
 * The order's fields come last so that a test can replace the default wallet, as the Tron tests
 * do.
 */
const make = (order: object) =>
  network.control.swapRelay.create({ wallet: evm.address, account, ...order });
const receivedBy = (address: string) =>
  network.control.mainChain.payments({ address }).map(({ amount }) => amount);

test("a buy that a wallet created and signed is paid out once its deposit is on the chain", async () => {
  // The identifier is taken from the relay, so the order names an asset that it supports.
  const { supported_nvts } = (await sendRequest("GET", "/swap/supported-nvts")).body;
  const body = {
    direction: "buy_nvt",
    amount: "10000000",
    recipient: account,
    from_address: evm.address,
    user_norvane_address: account,
    nvt_identifier: supported_nvts[0].identifier,
    chain: "ethereum",
    token: "usdt",
    platform: "android",
  };
  expect((await sendRequest("POST", "/swap/create", body, "none")).status).toBe(401);
  // The signature fits the address here, but a Tron wallet can't be used for an order on Ethereum.
  expect(
    (await sendRequest("POST", "/swap/create", { ...body, from_address: tron }, "tron")).status,
  ).toBe(400);
  const { order } = (await sendRequest("POST", "/swap/create", body)).body;
  // The same request again is refused while the first order is still pending.
  expect((await sendRequest("POST", "/swap/create", body)).body.code).toBe("CREATE_ALREADY_EXISTS");
  expect(order).toMatchObject({
    status: "pending",
    amount_out: "950",
    gas_payment_method: "native",
  });

  // Reporting a deposit isn't enough: it must be on the chain.
  expect(
    (await sendRequest("POST", `/swap/${order.swap_id}/deposit`, { tx_hash: "0x1" })).status,
  ).toBe(200);
  const { control } = network;
  // The reported hash above was made up. This real payment is what moves the order, and its hash
  // is the one that must show up as the source.
  const hash = await control.evmNodes.pay({
    to: order.deposit_address,
    amount: "10000000",
    token: "USDT",
  });
  const done = await waitForStatus(order.swap_id);
  expect(done).toMatchObject({ source_tx_hash: hash, source_confirms: 3 });
  // The times are stored in the order in which the statuses are reached, so this also checks the
  // sequence, with none skipped.
  expect(Object.keys(done.status_at)).toEqual([
    "pending",
    "mempool_seen",
    "deposit_detected",
    "confirming",
    "sending",
    "completed",
  ]);
  expect(receivedBy(account)).toContain("950");

  // Here the recipient is the user's wallet, not the account on the main chain that was paid.
  const mine = await sendRequest("GET", `/swap/history?limit=5&recipient=${evm.address}`);
  expect(mine.body.orders).toMatchObject([{ swap_id: order.swap_id }]);
  // Signed with the EVM account by default, which may not read the Tron wallet's history.
  expect((await sendRequest("GET", `/swap/history?recipient=${tron}`)).status).toBe(401);
  expect((await sendRequest("GET", "/swap/announcements")).body).toEqual({ announcements: [] });
  expect((await sendRequest("GET", "/swap/none")).body.code).toBe("SWAP_NOT_FOUND");
});

test("a sell is paid out on Tron", async () => {
  const order = await make({ direction: "sell_nvt", chain: "tron", wallet: tron, amount: "100" });
  // The order's 100 coins are 10000 base units on the main chain.
  network.control.mainChain.pay({ to: order.deposit, amount: "10000", asset: "DOLV" });
  const { target_tx_hash: hash } = await waitForStatus(order.id);
  const listing = `${network.origin}/net/main/tron/v1/accounts/${tron}/transactions/trc20`;
  const { data } = (await (await fetch(listing)).json()) as Json;
  // Matching against a list of one also proves that there was exactly one transfer. 99700000 units
  // with six decimals are 99.70 USDT.
  expect(data).toMatchObject([{ transaction_id: hash, value: "99700000" }]);
});

test("deposits that are too small are refunded, even for expired or canceled orders and after a restart", async () => {
  // The directory outlives both networks of this test, so the orders survive the restart.
  const state = mkdtempSync(path.join(tmpdir(), "local-network-"));
  // The network from beforeEach has no state directory and is replaced before any order exists.
  await network.close();
  await startNetwork(state);
  const { swapRelay } = network.control;
  const short = await make({ amount: "10" });
  const late = await make({ amount: "11" });
  const cancelled = await make({ amount: "12" });
  // Makes the order due to expire at once instead of waiting for its real deadline.
  swapRelay.wish({ id: late.id, secondsLeft: 0 });
  await waitForStatus(late.id, "expired");
  expect((await sendRequest("POST", `/swap/${cancelled.id}/cancel`)).body).toEqual({
    ok: true,
    cancelled: true,
  });
  // All three orders are still unpaid at this point, so the relay has to pick them up from the
  // saved state.
  await network.close();
  await startNetwork(state);
  // The refunds go to the faucet, since it paid the deposits.
  for (const { deposit: to } of [short, late, cancelled]) {
    // 9 USDT is less than each order's 10, 11 or 12. The control is read from the new network,
    // since swapRelay above belongs to the closed one.
    await network.control.evmNodes.pay({ to, amount: "9000000", token: "USDT" });
  }
  for (const { id } of [short, late, cancelled]) {
    expect((await waitForStatus(id, "refunded")).refund_tx_hash).toMatch(/^0x/);
  }
  // A refunded order can't be canceled any more. The relay answers normally but reports that
  // nothing was canceled.
  expect((await sendRequest("POST", `/swap/${short.id}/cancel`)).body).toMatchObject({
    cancelled: false,
  });
  rmSync(state, { recursive: true });
});

test("tests can split or combine payouts, delay when a deposit is seen, and override an order's fields", async () => {
  const { swapRelay, evmNodes } = network.control;
  const [first, second, third] = await Promise.all([
    make({ amount: "10" }),
    make({ amount: "20" }),
    make({ amount: "30" }),
  ]);
  // Both wishes are set before any deposit is paid, so the orders can't get past the point where
  // they matter.
  swapRelay.payTogether({ ids: [first.id, second.id] });
  swapRelay.wish({ id: third.id, payments: 3, blindFor: "notice", order: { amount_in: "1" } });
  for (const { deposit: to, amountIn: amount } of [first, second, third]) {
    await evmNodes.pay({ to, amount, token: "USDT" });
  }
  const [one, other] = [await waitForStatus(first.id), await waitForStatus(second.id)];
  // The same hash on both orders shows that one transaction paid them.
  expect(one.target_tx_hash).toBe(other.target_tx_hash);
  // The third deposit is on the chain, but the relay doesn't see it yet. The override changes only
  // the reported amount, so the deposit isn't measured against it.
  expect(await orderOf(third.id)).toMatchObject({ status: "pending", amount_in: "1" });
  // Any hash will do: the report itself ends the blindness, and the deposit is then found on the
  // chain.
  await sendRequest("POST", `/swap/${third.id}/deposit`, { tx_hash: "0x1" });
  const { payout } = await waitForStatus(third.id);
  expect(payout).toMatchObject({ paid_amount: "2950", payments: [{}, {}, { status: "paid" }] });
  // The group appears as one payment of 2900, of which 950 is the first order's. The third order's
  // 2950 is split into 984, 983 and 983, with the remainder in the first part.
  expect(receivedBy(account)).toEqual(expect.arrayContaining(["2900", "984", "983", "983"]));
});

describe("the relay sends a signed deposit to the chain", () => {
  // Signs the request exactly as the relay reported it. The names, types and order of the fields
  // are part of the signed hash, so changing any of them makes the signature invalid.
  const signed = async ({ domain, forward_request: request }: Json) =>
    evm.signTypedData({
      domain,
      types: {
        ForwardRequest: [
          { name: "from", type: "address" },
          { name: "to", type: "address" },
          { name: "tokenAddress", type: "address" },
          { name: "transferAmount", type: "uint256" },
          { name: "fee", type: "uint256" },
          { name: "nonce", type: "uint256" },
          { name: "deadline", type: "uint256" },
        ],
      },
      primaryType: "ForwardRequest",
      message: request,
    });
  // Signs an approval without sending it. The nonce is passed in because several are signed before
  // the first one reaches the chain, where they must run in that order.
  const approval = (detail: Json, nonce: number, amount = maxUint256) =>
    evm.signTransaction({
      type: "legacy",
      chainId: detail.chain_id,
      to: detail.token_address,
      data: encodeFunctionData({
        abi: erc20Abi,
        functionName: "approve",
        args: [detail.approval_spender, amount],
      }),
      gas: BigInt(detail.approval_gas_limit),
      gasPrice: 3_000_000_000n,
      nonce,
    });

  test("with an approval that has to be submitted twice, and with a new request after a stale nonce", async () => {
    const { swapRelay, evmNodes } = network.control;
    // Enough for the total of 10500000, which is the deposit of 10000000 plus the relay's fee of
    // 500000.
    await evmNodes.pay({ to: evm.address, amount: "11000000", token: "USDT" });
    const { id } = await make({ gas: "usdt" });
    const submit = async (body: object) => sendRequest("POST", `/swap/gasless/${id}`, body);
    const detail = (await orderOf(id)).gasless;
    expect(detail).toMatchObject({
      status: "awaiting_signature",
      approval_required: true,
      approval_sponsorship_available: true,
      total_amount: "10500000",
    });
    const signature = await signed(detail);
    // The signature is valid, but the forwarder has no allowance yet and the submission brings no
    // approval.
    expect((await submit({ signature })).body.code).toBe("GASLESS_APPROVAL_REQUIRED");
    // This token's allowance must be reset to zero before it can change.
    await evmNodes.pay({ to: evm.address, amount: "180000000000000" });
    // The user sends this one directly and pays for it with the coins above, which cover 60000 gas
    // at 3 gwei. It leaves an allowance of 1: too small for the order, yet not zero.
    const params = [await approval(detail, 0, 1n)];
    const sent = { jsonrpc: "2.0", id: 1, method: "eth_sendRawTransaction", params };
    const node = { method: "POST", body: JSON.stringify(sent) };
    await fetch(`${network.origin}/net/main/ethereum`, node);
    // Nonce 0 is used, so these continue with 1 and 2: first the reset to zero, then the unlimited
    // allowance.
    const approval_transactions = [await approval(detail, 1, 0n), await approval(detail, 2)];
    // A proper signature, but for a request with a different fee than the relay's.
    const other = await signed({
      ...detail,
      forward_request: { ...detail.forward_request, fee: "1" },
    });
    expect((await submit({ signature: other, approval_transactions })).body.code).toBe(
      "GASLESS_SIGNATURE_INVALID",
    );
    // Makes the relay ask for the approval again after it has accepted the submission.
    swapRelay.wish({ id, newApproval: true });
    const body = { signature, approval_transactions };
    expect((await submit(body)).body).toEqual({ gasless_status: "submitting" });
    // The order itself stays pending meanwhile, so this waits for the status of its request
    // instead.
    await waitForStatus(id, "approval_signature_required", ({ gasless }) => gasless.status);
    // The body is sent unchanged. In this state the relay accepts only the signature that it
    // already has.
    await submit(body);
    expect(await waitForStatus(id)).toMatchObject({ gasless: { status: "confirmed" } });
    // The order's address receives the deposit without the fee.
    expect(await swapRelay.deposits({ id })).toMatchObject([{ amount: "10000000" }]);

    const next = await make({ gas: "usdt", amount: "1" });
    await evmNodes.pay({ to: evm.address, amount: "11000000", token: "USDT" });
    // Only the next submission is refused, so the retry below gets through.
    swapRelay.refuseNext({ at: "submit", code: "GASLESS_NONCE_STALE" });
    const stale = await signed((await orderOf(next.id)).gasless);
    const refused = await sendRequest("POST", `/swap/gasless/${next.id}`, { signature: stale });
    const { forward_request: request } = refused.body.gasless;
    // The first order used nonce 0, and the pretended refusal uses up 1, which leaves 2 for the
    // new request.
    expect(request.nonce).toBe("2");
    // No approval is needed this time, since the unlimited allowance from the first order remains.
    await sendRequest("POST", `/swap/gasless/${next.id}`, {
      signature: await signed(refused.body.gasless),
    });
    await waitForStatus(next.id);
  });

  test("with a permit", async () => {
    await network.control.evmNodes.pay({ to: evm.address, amount: "11000000", token: "USDC" });
    const { id } = await make({ gas: "usdc", token: "usdc" });
    const detail = (await orderOf(id)).gasless;
    // The permit takes the place of an approval transaction, so the user needs no coins for gas.
    expect(detail.approval_required).toBe(false);
    const { domain, message } = detail.permit;
    // The field names and their order are those of the token's standard permit, which the contract
    // hashes in the same way.
    const permit_signature = await evm.signTypedData({
      domain,
      types: {
        Permit: [
          { name: "owner", type: "address" },
          { name: "spender", type: "address" },
          { name: "value", type: "uint256" },
          { name: "nonce", type: "uint256" },
          { name: "deadline", type: "uint256" },
        ],
      },
      primaryType: "Permit",
      message,
    });
    const signature = await signed(detail);
    // The request's own signature is well formed but doesn't sign the permit, so only the permit
    // is rejected.
    const body = { signature, permit_signature: signature };
    expect((await sendRequest("POST", `/swap/gasless/${id}`, body)).body.code).toBe(
      "GASLESS_PERMIT_SIGNATURE_INVALID",
    );
    // The refused attempt used up no nonce, so the same two signatures still work.
    await sendRequest("POST", `/swap/gasless/${id}`, { signature, permit_signature });
    await waitForStatus(id);
  });

  test("on Tron", async () => {
    await network.control.tron.pay({ to: tron, amount: "11000000", token: "USDT" });
    const { id } = await make({ gas: "usdt", chain: "tron", wallet: tron });
    const { domain, forward_request: request, approval: terms } = (await orderOf(id)).gasless;
    // Unlike the client in sign, this one needs the Tron endpoint, because the node builds the
    // approval transaction.
    const client = new TronWeb({ fullHost: `${network.origin}/net/main/tron`, privateKey: key });
    const fields = ["from", "to", "amount", "fee", "nonce", "deadline"];
    // The first two fields, from and to, are addresses, and the other four are numbers. There is
    // no token field as on the EVM chains.
    const types = {
      ForwardRequest: fields.map((name, index) => ({
        name,
        type: index < 2 ? "address" : "uint256",
      })),
    };
    const signature = client.trx.signTypedData(domain, types, request, key);
    // The relay's terms set the contract, spender, amount and fee limit. The transaction is only
    // built and signed here, and the relay sends it to the chain.
    const { transaction } = await client.transactionBuilder.triggerSmartContract(
      terms.contract_address,
      "approve(address,uint256)",
      { feeLimit: terms.fee_limit_sun },
      [
        { type: "address", value: terms.spender_address },
        { type: "uint256", value: terms.amount },
      ],
      tron,
    );
    const { txID, raw_data_hex, signature: signatures } = await client.trx.sign(transaction, key);
    const tron_approval = { tx_id: txID, raw_data_hex, signature: signatures[0] };
    // Authorized with the Tron signature, since the order belongs to the Tron wallet.
    const { body } = await sendRequest(
      "POST",
      `/swap/gasless/${id}`,
      { signature, tron_approval },
      "tron",
    );
    expect(body).toEqual({ gasless_status: "submitting" });
    await waitForStatus(id);
    // The deposit comes from the user's wallet, although the relay sent the transaction.
    expect(await network.control.swapRelay.deposits({ id })).toMatchObject([{ from: tron }]);
  });
});
