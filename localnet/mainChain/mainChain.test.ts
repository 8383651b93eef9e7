/*
 * Runs end-to-end tests against a simulated KELV network, mostly through wallets that talk to its
 * node over HTTP. The tests reach around the node through `net.control` to mine blocks, seed
 * coins, change settings and drop responses. All of them share one state directory and the
 * variable `net`, which is replaced before each test and whenever a test restarts the network.
 * Since the timer is slowed to one block a day, a payment stays unconfirmed until a test mines,
 * and many expected balances depend on exactly how many blocks came before them.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { DOLV_IDENTIFIERS } from "../../src/base/config/dolvIdentifiers";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { callNode, createTestWallet, type TestWallet } from "../testWallet";

/**
 * A bigint, because balances arrive as decimal strings and are added up with BigInt. Requests that
 * name their fee use the same amount as a string.
 */
const FEE = 200_000n;
const DOLV = DOLV_IDENTIFIERS.main;
/**
 * One directory serves the whole run, so a network that is closed and started again within a test
 * finds the ledger it left. It's only deleted after the last test.
 */
const state = mkdtempSync(path.join(tmpdir(), "main-chain-"));
let net: LocalNetwork;
/** Keeps wallets connected when the network restarts on another port. */
const here = {
  get origin() {
    return net.origin;
  },
};

/** Blocks are only mined when a test asks for them. */
const start = async () => {
  // Replaces the shared `net`, so code that outlives a restart has to read `net` when it runs
  // instead of keeping a copy.
  net = await startLocalNetwork({ state });
  net.control.mainChain.change({ blockSeconds: 86_400 });
};
/**
 * Without a network name this mines for the main network's wallets. The token test uses wallets on
 * the test network and has to name it.
 */
const mine = (blocks = 1) => net.control.mainChain.mine({ blocks });
const totalOf = async (...wallets: TestWallet[]) => {
  const all = await Promise.all(wallets.map((wallet) => wallet.status()));
  // The total includes pending amounts, so a payment between two of the given wallets lowers the
  // sum by the fee alone, even before a block is mined.
  return all.reduce((sum, { totalBalance }) => sum + BigInt(totalBalance), 0n);
};

beforeEach(start);
afterEach(async () => {
  // Some tests switch off welcome coins or limit the sponsor's funds, while others count on the
  // defaults, so no setting may carry over. The reset goes through the network that is still open,
  // hence before closing.
  net.control.reset();
  await net.close();
});
afterAll(() => rmSync(state, { recursive: true }));

test("a recovery phrase restores its account, which has a separate balance on each network", async () => {
  const created = await createTestWallet(here);
  const { mnemonic, detectorRootKey, spendKeyRootSeed } = created.keys;
  expect(mnemonic).toHaveLength(24);
  // 128 hex digits are 64 bytes.
  for (const key of [detectorRootKey, spendKeyRootSeed]) expect(key).toMatch(/^[0-9a-f]{128}$/);
  // The address starts with the main network's own prefix, kel010. The 07 after it goes with the
  // privacy level: the full-privacy account below gets 05 from the same phrase.
  expect(created.shortAddress).toMatch(/^kel01007[0-9a-f]{128}$/);
  expect(created.longAddress).toMatch(/^02[0-9a-f]{2836}$/);
  // Paying itself costs the account a fee and adds a transaction, so its status now differs from
  // that of a fresh account. Without this, the comparisons below would also pass for a wallet that
  // had merely been created anew.
  await created.pay(created.shortAddress, "1");

  const imported = await createTestWallet(here, { mnemonic });
  expect(imported.keys).toEqual(created.keys);
  expect(await imported.status()).toEqual(await created.status());

  const elsewhere = await createTestWallet(here, { mnemonic, network: "test" });
  expect(elsewhere.shortAddress).toMatch(/^kel01207/);
  // The full starting balance shows that the fee paid on the main network wasn't taken here.
  expect(await elsewhere.status()).toMatchObject({
    totalBalance: "10000000000",
    totalNumOfUTXO: 6,
  });
  // The address is well-formed but has the test network's prefix, so the main network refuses it
  // as a bad parameter.
  await expect(created.pay(elsewhere.shortAddress, "1")).rejects.toMatchObject({ code: -32602 });

  // The privacy level selects the kind of address derived from the root key, so one phrase leads
  // to two accounts on the same network. This one doesn't see the other's payment to itself.
  const shielded = await createTestWallet(here, { mnemonic, privacyLevel: "fullprivacy" });
  expect(shielded.shortAddress).toMatch(/^kel01005/);
  expect((await shielded.status()).totalTransactions).toBe(1);
});

test("a payment is pending until its third block, and costs exactly its amount and fee", async () => {
  const [ann, bob] = [await createTestWallet(here), await createTestWallet(here)];
  const before = await totalOf(ann, bob);
  // The recipient is written in capitals and with 0x in front, which must still lead to Bob's
  // account.
  const { txid, timestamp } = await ann.pay(`0x${bob.shortAddress.toUpperCase()}`, "15000000");
  // Ann loses 15,000,000 + 200,000 and Bob gains 15,000,000, so the sum drops by 200,000 at once.
  expect(await totalOf(ann, bob)).toBe(before - FEE);
  expect(Math.abs(timestamp - Date.now())).toBeLessThan(60_000);

  const [sent] = await ann.history();
  // The sent amount leaves out the fee, and a height of -1 means that no block contains the
  // transaction yet.
  expect(sent).toMatchObject({ txid, sendAmount: "15000000", recvAmount: "0", blockHeight: -1 });
  const [received] = await bob.history();
  expect(received).toMatchObject({ txid, sendAmount: "0", recvAmount: "15000000" });

  const pending = await bob.status();
  expect(pending).toMatchObject({ pendingBalance: "15000000", availableBalance: "10000000000" });
  // Two blocks aren't enough, and the single one mined afterwards is the third. Mining three at
  // once would hide a threshold that is too low.
  mine(2);
  expect((await bob.status()).pendingBalance).toBe("15000000");
  mine();
  // 10,000,000,000 + 15,000,000 = 10,015,000,000. The maximum is given without taking off a fee.
  expect(await bob.status()).toMatchObject({ pendingBalance: "0", txMaxSpendable: "10015000000" });
  expect(await totalOf(ann, bob)).toBe(before - FEE);
  const [settled] = await ann.history();
  expect(settled!.blockHeight).toBeGreaterThan(0);

  await ann.pay(bob.shortAddress, "1");
  // Now the timer has to mine: at 10 ms a block, the 50 ms wait leaves room for the three blocks
  // that the payment needs.
  net.control.mainChain.change({ blockSeconds: 0.01 });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect((await bob.status()).pendingBalance).toBe("0");
});

test("a signed transaction counts once, even if it's sent again after a lost response and a restart", async () => {
  const [ann, bob] = [await createTestWallet(here), await createTestWallet(here)];
  const order = { recipients: [{ recipient: bob.shortAddress, amount: "7" }] };
  // Making and signing are separate from sending here, so the transaction's ID is known while the
  // node hasn't received it yet. That's why the first lookup fails.
  const signed = await ann.sign(await ann.make(order));
  const view = () => ann.call("kelvsnp_transactionView", { txid: signed.txid });
  await expect(view()).rejects.toMatchObject({ code: -32007 });
  // Only the response is lost. The wallet sees a failed request, but the lookup after it finds the
  // transaction.
  net.control.next({ method: "kelvsnp_txSend", drop: true });
  await expect(ann.send(signed)).rejects.toThrow("fetch failed");
  expect(await view()).toMatchObject({ tx: { txid: signed.txid } });
  await net.close();
  // This assigns a new `net`, which is also the one closed after the test. The wallets follow
  // because they read the origin through `here`.
  await start();
  expect((await ann.send(signed)).txid).toBe(signed.txid);
  mine();
  // Repeating a send must return the same ID in both states: above while the transaction was
  // unconfirmed, and here once it's in a block.
  expect((await ann.send(signed)).txid).toBe(signed.txid);
  // Bob's wallet started with two payments, and this is the third. Counting a repeated send would
  // make it four or more.
  expect(net.control.mainChain.payments({ address: bob.shortAddress })).toHaveLength(3);
  expect(await bob.status()).toMatchObject({ pendingBalance: "7", totalTransactions: 3 });
});

test("outputs can't be spent twice or without their key", async () => {
  const [ann, eve] = [await createTestWallet(here), await createTestWallet(here)];
  const order = { recipients: [{ recipient: eve.shortAddress, amount: "10" }] };
  // Making a draft reserves nothing, so both drafts can draw on the same outputs. The conflict
  // only shows once one of them has been sent.
  const [first, second] = [await ann.make(order), await ann.make(order)];
  await expect(
    ann.sign(first, { spendKeyRootSeed: eve.keys.spendKeyRootSeed }),
  ).rejects.toMatchObject({ code: -32003 });
  // Ann's draft, signed by Eve with her own valid key.
  await expect(eve.sign(first)).rejects.toMatchObject({ code: -32003 });
  // One draft was changed to pay Eve more than went in. The other spends Ann's output in Eve's name.
  const forged = (change: (draft: Record<string, unknown>) => void) => {
    // The draft is decoded anew on each call, so one forgery's change can't end up in the other.
    const draft = JSON.parse(Buffer.from(first.unsignedTransactionData, "base64url").toString());
    change(draft);
    return {
      ...first,
      unsignedTransactionData: Buffer.from(JSON.stringify(draft)).toString("base64url"),
    };
  };
  // The payment goes from 10 to 11 while the inputs stay the same, so outputs and fee together
  // exceed them by 1.
  const richer = forged((draft) =>
    Object.assign((draft.outputs as object[])[0]!, { amount: "11" }),
  );
  const stolen = forged((draft) => Object.assign(draft, { from: eve.shortAddress }));
  // Each forgery is signed by the account that it names as payer. The rejection therefore has to
  // come from the draft's contents and not from a mismatched wallet.
  for (const [thief, made] of [
    [ann, richer],
    [eve, stolen],
  ] as const) {
    // The check may happen at signing or at sending, since either one rejects the chain.
    await expect(thief.sign(made).then(thief.send)).rejects.toMatchObject({ code: -32003 });
  }

  // Both are signed before either is sent, so the second is valid in itself and fails only because
  // the first has used its outputs.
  const signed = [await ann.sign(first), await ann.sign(second)];
  await ann.send(signed[0]);
  await expect(ann.send(signed[1])).rejects.toMatchObject({ code: -32010 });
  expect(net.control.mainChain.payments({ address: eve.shortAddress })).toHaveLength(3);
});

test("a payment's error code says whether there's no KELV for the fee, the amount is too large, or KELV is locked", async () => {
  // This has to come before the wallets are created, or they would start with coins.
  net.control.mainChain.change({ welcomeCoins: false });
  const [ann, bob] = [await createTestWallet(here), await createTestWallet(here)];
  const pay = (amount: string) => ann.pay(bob.shortAddress, amount);
  await expect(pay("1")).rejects.toMatchObject({ code: -32004 });
  // 150 outputs of 1,000,000 make 150,000,000, which doesn't leave anything for the fee when the
  // whole sum is sent.
  net.control.mainChain.seed({ to: ann.shortAddress, amount: "1000000", outputs: 150 });
  await expect(pay("150000000")).rejects.toMatchObject({ code: -32009 });
  // One transaction takes at most 100 inputs, so 100 × 1,000,000 is the limit although the account
  // owns more. Paying 120,000,000 would take 121 of them.
  expect((await ann.status()).txMaxSpendable).toBe("100000000");
  await expect(pay("120000000")).rejects.toMatchObject({ code: -32009 });
  // With the fee this needs 99,200,000, so it uses 100 outputs. 50 remain, and 800,000 comes back
  // as pending change.
  await pay("99000000");
  // 50,200,000 is needed, but the 50 free outputs only hold 50,000,000. The pending change would
  // cover the rest, so the code says locked instead of too large, and the same payment works three
  // blocks later.
  await expect(pay("50000000")).rejects.toMatchObject({ code: -32010 });
  mine(3);
  await pay("50000000");
});

test("each transaction is on exactly one page of the history, no matter how many each block contains", async () => {
  net.control.mainChain.change({ welcomeCoins: false });
  const ann = await createTestWallet(here);
  net.control.mainChain.seed({
    to: ann.shortAddress,
    amount: "5",
    transactions: 120,
    passedOn: true,
  });
  // Crowded, sparse, and empty blocks. The last payment stays unconfirmed.
  for (const rows of [1, 1, 1, 7, 1, 2, 0, 1, 30, 1, 1, 4]) {
    for (let row = 0; row < rows; row += 1) {
      net.control.mainChain.pay({ to: ann.shortAddress, amount: "1" });
    }
    mine();
  }
  net.control.mainChain.pay({ to: ann.shortAddress, amount: "1" });
  const { totalTransactions } = await ann.status();
  // The seed accounts for 240, as each of its 120 transactions counts twice when passed on. The
  // blocks add 50 and the unconfirmed payment 1.
  expect(totalTransactions).toBe(291);
  for (const countThreshold of [1, 2, 3, 20, 100, 1000]) {
    const rows = await ann.history({ countThreshold });
    expect(rows).toHaveLength(totalTransactions);
    // The length alone would miss a repeated row that makes up for a lost one, so the IDs must
    // also be distinct.
    expect(new Set(rows.map((row) => row.txid)).size).toBe(totalTransactions);
  }
});

test("a token can be registered, minted, sent, and burned", async () => {
  const [ann, bob] = [
    await createTestWallet(here, { network: "test" }),
    await createTestWallet(here, { network: "test" }),
  ];
  // Three blocks confirm whatever came before, so the next step can spend it.
  const mineTest = () => net.control.mainChain.mine({ network: "test", blocks: 3 });
  const fee = "200000";
  await ann.run(
    {
      issuers: [ann.shortAddress],
      name: "Ann's",
      symbol: "ANN",
      baseUnitName: "ann",
      subUnitName: "a",
      unitScale: 100,
      plannedTotalSupply: 1e3,
      privacyType: "hidden",
      expireBlockHeight: -1,
      memo: "",
      fee,
    },
    "kelvsnp_txMakeNVTRegister",
  );
  // No block has been mined since the registration, so unconfirmed tokens must be included for
  // this one to be listed.
  const { NVTs } = await ann.call("kelvsnp_nvt", { minConfirmations: 0 });
  const { identifier, ...item } = NVTs.find(({ symbol }: { symbol: string }) => symbol === "ANN");
  expect(item).toMatchObject({ totalBalance: "0", hasAvailableRootToken: false, unitScale: 100 });
  const mint = (wallet: TestWallet, amount: string) =>
    wallet.run(
      { identifier, fee, recipients: [{ recipient: ann.shortAddress, amount }] },
      "kelvsnp_txMakeNVTMint",
    );
  // Ann may mint, but her root token is still pending, so this fails as locked. After mining,
  // Bob's attempt fails for a different reason: he isn't an issuer.
  await expect(mint(ann, "900")).rejects.toMatchObject({ code: -32010 });
  mineTest();
  await expect(mint(bob, "900")).rejects.toMatchObject({ code: -32003 });
  await mint(ann, "900");
  mineTest();
  // 900 + 101 = 1,001 exceeds the planned supply of 1,000 by one. Mining first makes the root
  // token available again, so the limit is what rejects this.
  await expect(mint(ann, "101")).rejects.toMatchObject({ code: -32003 });
  const transfer = {
    identifier,
    fee,
    recipients: [{ recipient: bob.shortAddress, amount: "250" }],
  };
  await ann.run(transfer, "kelvsnp_txMakeNVTTransfer");
  mineTest();
  await ann.run({ identifier, fee, amount: "600" }, "kelvsnp_txMakeNVTBurn");

  // 900 minted − 250 sent − 600 burned = 50. The burn counts before it's confirmed.
  expect(await ann.token(identifier)).toMatchObject({ totalBalance: "50" });
  expect(await bob.token(identifier)).toMatchObject({ availableBalance: "250" });
  // Registration, mint, transfer and burn cost one fee each. The three rejected mints cost
  // nothing.
  expect((await ann.status()).totalBalance).toBe(String(10_000_000_000n - 4n * FEE));
  // Four rows with a limit of 2 make the wallet fetch more than one page. The newest comes first,
  // and rejected mints leave no row.
  const rows = await ann.history({ nvtIdentifier: identifier, limit: 2 });
  expect(
    rows.map(({ nvt }) => {
      const { operation, sendAmount, recvAmount } = nvt as Record<string, string>;
      return [operation, sendAmount, recvAmount].join(" ");
    }),
  ).toEqual(["burn 600 0", "transfer 250 0", "mint 0 900", "registration 0 0"]);
});

test("a sponsor pays for dollar transfers of accounts without KELV while its funds last", async () => {
  net.control.mainChain.change({ welcomeCoins: false });
  const [ann, bob] = [await createTestWallet(here), await createTestWallet(here)];
  net.control.mainChain.seed({ to: ann.shortAddress, asset: "DOLV", amount: "100", outputs: 2 });
  const order = {
    identifier: DOLV,
    gasless: true,
    recipients: [{ recipient: bob.shortAddress, amount: "150" }],
  };
  const transfer = (change = {}) => ann.run({ ...order, ...change }, "kelvsnp_txMakeNVTTransfer");
  await expect(transfer({ gasless: false, fee: "200000" })).rejects.toMatchObject({ code: -32004 });
  // One unit less than the fee, so the sponsor can't pay. The next change gives it exactly enough
  // for one transfer.
  net.control.mainChain.change({ sponsorFunds: "199999" });
  await expect(transfer()).rejects.toMatchObject({ code: -32013 });
  net.control.mainChain.change({ sponsorFunds: "200000" });
  const made = await ann.make(order, "kelvsnp_txMakeNVTTransfer");
  // A sponsored draft can't be signed without its binding. Making this draft doesn't use up the
  // funds, since the transfer after it still succeeds.
  await expect(ann.sign({ ...made, sponsorBinding: undefined })).rejects.toMatchObject({
    code: -32602,
  });
  await transfer();
  await expect(transfer()).rejects.toMatchObject({ code: -32013 });
  // Of 200, Bob got 150 and the transfer itself cost 10 in dollars. Both outputs were spent, so
  // the remaining 40 is all pending change.
  expect(await ann.token(DOLV)).toMatchObject({ totalBalance: "40", pendingBalance: "40" });
  expect(await bob.token(DOLV)).toMatchObject({ totalBalance: "150" });
});

test("outputs are merged as planned and split into the requested number", async () => {
  net.control.mainChain.change({ welcomeCoins: false });
  const ann = await createTestWallet(here);
  const self = ann.shortAddress;
  net.control.mainChain.seed({ to: self, amount: "1000000", outputs: 300 });
  const plan = () =>
    ann.call("kelvsnp_consolidationPlan", {
      accountType: "pseudonym",
      minUTXOKept: 50,
      confirmationThreshold: 3,
      dustThreshold: "1000",
    });
  const groups: { value: string }[][] = await plan();
  // Merging 253 outputs into 3 leaves the other 47 alone: 47 + 3 = 50, the number to keep. No
  // group exceeds the 100 inputs that fit into one transaction.
  expect(groups.map((group) => group.length)).toEqual([100, 100, 53]);
  for (const utxos of groups) {
    // Starting at minus the fee makes amount and fee use up the group exactly, so no change output
    // adds to the count. For 100 outputs that's 100,000,000 − 200,000 = 99,800,000.
    const amount = utxos.reduce((sum, { value }) => sum + BigInt(value), -FEE);
    await ann.pay(self, String(amount), { utxos });
  }
  // The plan must already be empty before the merged outputs are confirmed, or a wallet that asks
  // again would merge more than intended.
  expect(await plan()).toEqual([]);
  mine(3);
  // Three merges cost 600,000 of the 300,000,000.
  expect(await ann.status()).toMatchObject({ totalNumOfUTXO: 50, totalBalance: "299400000" });

  const split = { mode: "split", splitTargetCount: 60, minChangeValue: "2000000" };
  await ann.pay(self, "2000000", { utxoPolicy: split });
  // The target applies to the account's outputs as a whole, which go from 50 to 60.
  expect((await ann.status()).totalNumOfUTXO).toBe(60);

  net.control.mainChain.seed({ to: self, asset: "DOLV", amount: "10", outputs: 12 });
  const { utxos } = await ann.call("kelvsnp_searchUTXOs", {
    offset: 0,
    limit: 5,
    orderBy: "amount",
    reversed: false,
    filter: {
      utxoType: "nvt",
      nvtIdentifier: DOLV,
    },
  });
  // The five chosen outputs hold exactly the 50 being sent, so they become a single one: 12 − 5 +
  // 1 = 8. For tokens the value is found under `nvt`, unlike in the plan above.
  await ann.run(
    {
      identifier: DOLV,
      recipients: [{ recipient: self, amount: "50" }],
      utxoPolicy: { mode: "consolidate", consolidateTargetCount: 8 },
      utxos: utxos.map(({ txid, serialNumber, nvt }: Record<string, { amount: string }>) => ({
        txid,
        serialNumber,
        value: nvt!.amount,
      })),
    },
    "kelvsnp_txMakeNVTTransfer",
  );
  expect(await ann.token(DOLV)).toMatchObject({ totalNumOfUTXO: 8, totalBalance: "120" });
});

test("legacy accounts are derived from their phrase and pay with their private key", async () => {
  const { keys, shortAddress } = await createTestWallet(here);
  // The app ID is the main network's, so the device key returned as `payload` is only good there.
  // The last check of this test relies on that.
  const { payload } = await (
    await fetch(`${net.origin}/v1/json-rpc/onboarding`, {
      method: "POST",
      body: JSON.stringify({ deviceId: "a", appId: "d41c07ab" }),
    })
  ).json();
  const callOldNode = (method: string, params: object, network = "main") =>
    callNode(
      here,
      method,
      { appID: "d41c07ab", requestSignature: "none", ...params },
      {
        network,
        path: "legacy/v1/single-account",
        headers: { authorization: `Token ${payload}` },
      },
    );
  const accounts = await callOldNode("kelvsn_accountGenerateFromMnemonic", {
    mnemonic: keys.mnemonic,
    sequenceNumbers: [0, 1, 2, 3, 4],
    verbose: true,
  });
  expect(accounts).toHaveLength(5);
  // The first key pays. The second comes from the same phrase but belongs to another account,
  // which makes it a valid key in the wrong place.
  const [{ privateKey }, { privateKey: otherKey }] = accounts.map(
    ({ account }: { account: object }) => account,
  );
  expect(privateKey).toMatch(/^[0-9a-f]{264}$/);
  // The node is told not to keep the key, so each transfer below sends it along.
  const { userID, account } = await callOldNode("kelvsn_userOnboarding", {
    privateKey,
    storePrivateKey: false,
  });
  expect(account.shortAddress).toMatch(/^kel1[0-9a-f]{128}$/);

  const order = { userID, recipient: shortAddress, recipientType: "short-address", fee: "1000000" };
  const transfer = (change: object) =>
    callOldNode("kelvsn_userTransferToSingleRecipient", {
      ...order,
      privateKey,
      amount: "5",
      ...change,
    });
  await expect(transfer({ privateKey: otherKey })).rejects.toMatchObject({ code: -32003 });
  // The whole message is matched from start to end, so added words would fail the test too.
  await expect(transfer({ amount: "10000000001" })).rejects.toThrow(
    /^Insufficient spendable balance\.$/,
  );
  const { txHash } = await transfer({});
  // The recipient also has its welcome payments, so the list is searched for this one instead of
  // being compared as a whole.
  expect(net.control.mainChain.payments({ address: shortAddress })).toContainEqual(
    expect.objectContaining({ txid: txHash, amount: "5" }),
  );
  // A device key is only valid on its own network.
  const elsewhere = await fetch(`${net.origin}/net/test/legacy/v1/single-account`, {
    method: "POST",
    headers: { authorization: `Token ${payload}` },
    body: "{}",
  });
  expect(elsewhere.status).toBe(401);
});

test("anyone can follow a payment and look up the addresses of both sides", async () => {
  const [ann, bob] = [await createTestWallet(here), await createTestWallet(here)];
  const publicly = (method: string, params: object, version = "v2") => {
    const headers = { authorization: "Token tromvix" };
    return callNode(here, method, { ...params }, { path: `legacy/${version}/public`, headers });
  };
  // An unknown ID gives no result here, whereas the wallet's own lookup fails with an error code.
  expect(await publicly("kelvsn_chainTransactionView", { txid: "00" })).toBeUndefined();
  const { txid } = await ann.pay(bob.shortAddress, "5");
  const { transactions } = await publicly("kelvsn_chainMempool", {});
  // Matching an array also compares its length, so this payment must be the only one waiting.
  expect(transactions).toMatchObject([{ txid, blockHeight: -1, type: "transfer", fee: "200000" }]);
  mine();
  const seen = await publicly("kelvsn_chainTransactionView", { txid });
  expect(seen.blockHeight).toBeGreaterThan(0);

  const json = async (where: string, body: object, headers = {}) => {
    const answer = await fetch(net.origin + where, {
      method: "POST",
      headers,
      body: JSON.stringify(body),
    });
    return answer.json();
  };
  const { payload } = await json("/v1/json-rpc/onboarding", { deviceId: "a", appId: "d41c07ab" });
  const headers = { authorization: `Token ${payload}` };
  // Inputs and outputs only carry a fingerprint. The name service turns it into the short address
  // of the account behind it.
  const nameOf = async ({ fingerprint }: { fingerprint: string }) => {
    const where = `${net.origin}/net/main/nns/v1/query/${fingerprint}?include_kelv_address=true`;
    return (await (await fetch(where, { headers })).json()).payload.short_address;
  };
  expect(await nameOf(seen.input[0].prevutoxring.outpoints[0])).toBe(ann.shortAddress);
  expect(await nameOf(seen.output[0])).toBe(bob.shortAddress);
  const registered = { kelv_address: ann.longAddress };
  expect(await json("/net/main/nns/v1/register", registered, headers)).toMatchObject({
    payload: { short_address: ann.shortAddress },
  });
});

test("registering for payouts takes a signature by the account's key, and outdated challenges are rejected", async () => {
  const [ann, eve] = [await createTestWallet(here), await createTestWallet(here)];
  const home = `${net.origin}/net/main/pavro/v2/payout-addresses`;
  const post = (step: string, body: object) =>
    fetch(`${home}/${step}`, { method: "POST", body: JSON.stringify(body) });
  // The binding names Ann's account whoever signs, so Eve's attempt below differs from Ann's only
  // in the signing key.
  const binding = { detector_root_key: ann.keys.detectorRootKey, kelv: ann.longAddress };
  const logonOf = async (signer: TestWallet) => {
    const asked = await post("challenge", { purpose: "logon", network: "mainnet", binding });
    const { challenge_id, message } = await asked.json();
    // The service uses base64 for message and signature while the node uses hex, so both are
    // converted on the way.
    const { signature } = await signer.call("kelvsnp_messageSign", {
      spendKeyRootSeed: signer.keys.spendKeyRootSeed,
      address: signer.longAddress,
      message: Buffer.from(message, "base64").toString("hex"),
    });
    return { challenge_id, signature: Buffer.from(signature, "hex").toString("base64") };
  };
  expect((await post("logon", await logonOf(eve))).status).toBe(403);
  // Both challenges are issued before either is used. Accepting the first makes the second
  // outdated, although its signature is valid.
  const [logon, late] = [await logonOf(ann), await logonOf(ann)];
  const accepted = { revision: 1, changed: true, included_revision: 1 };
  expect(await (await post("logon", logon)).json()).toEqual(accepted);
  // Repeating an accepted logon returns the first answer again, still with `changed` true, so a
  // client that lost the response can retry.
  expect(await (await post("logon", logon)).json()).toEqual(accepted);
  expect((await post("logon", late)).status).toBe(409);
  // A new challenge is accepted after the first logon, but it registers the same account again, so
  // nothing changes.
  expect(await (await post("logon", await logonOf(ann))).json()).toMatchObject({ changed: false });
});
