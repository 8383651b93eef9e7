/*
 * Runs whole merge stages against a local network and checks what was sent and what the account
 * holds afterwards. Most tests start from a seeded account, queue one fault with `net.next`, run a
 * stage and compare its result with the recorded calls. New outputs need mined blocks before a
 * further stage can use them, so only the test with several stages mines.
 */
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { consolidateToviCycle } from "./toviCycle";
import { isPersistentSnpError } from "./toviRound";

const net = localNetwork();
const DOLV = DOLV_IDENTIFIERS.main;
const MAKE = "kelvsnp_txMakeNVTTransfer";
const SEND = "kelvsnp_txSend";

jest.spyOn(console, "log").mockImplementation(() => undefined);
jest.spyOn(console, "warn").mockImplementation(() => undefined);

/** An account with this many outputs of the dollar token: the four that every new account has, and the rest seeded. */
async function holderOf(outputs: number) {
  // The total includes the four outputs that exist already, so `holderOf(100)` seeds 96. `before`
  // is a snapshot, while `left` asks again on each call.
  const account = await createTestAccount();
  const { shortAddress: to } = account;
  net.mainChain.seed({ to, amount: "700", asset: "DOLV", outputs: outputs - 4 });
  const left = () => net.mainChain.balance({ address: to, asset: "DOLV" });
  return { account, left, before: left() };
}
const sends = () => net.calls({ method: SEND }).length;

test("merging in stages leaves an account with five outputs, all of its tokens, and all of its KELV", async () => {
  const { account, left, before } = await holderOf(100);
  const kelv = net.mainChain.balance({ address: account.shortAddress });
  const sent: number[] = [];
  while (left().totalNumOfUTXO > 5) {
    const { txids, error } = await consolidateToviCycle(account, DOLV);
    expect(error).toBeUndefined();
    sent.push(txids.length);
    net.mainChain.mine({ blocks: 3 });
  }
  // Each transaction turns its inputs into one output. To get from 100 outputs to 5, these 24
  // transactions spend 119 inputs and add 24 outputs: 100 - 119 + 24 = 5.
  expect(sent).toEqual([10, 10, 4]);
  expect(sends()).toBe(24);
  // The total is unchanged, and with so few outputs all of it can be spent in one transaction.
  expect(left()).toEqual({ ...before, txMaxSpendable: before.totalBalance, totalNumOfUTXO: 5 });
  expect(net.mainChain.balance({ address: account.shortAddress })).toEqual(kelv);
  expect(await consolidateToviCycle(account, DOLV)).toEqual({ txids: [] });
});

test("merging works even if the node can't list outputs", async () => {
  const { account, left } = await holderOf(20);
  // The code is JSON-RPC's "method not found". The stage then falls back to rounds in which the
  // node picks the outputs.
  net.next({ method: "kelvsnp_searchUTXOs", rpcError: { code: -32601, message: "no" } });
  expect((await consolidateToviCycle(account, DOLV)).txids).toHaveLength(4);
  expect(left().totalNumOfUTXO).toBe(5);
});

test("a stage can be stopped between two transactions, and a second stage of the same token is skipped", async () => {
  const { account } = await holderOf(100);
  // Not awaited, so that it still runs when the second call starts. Its lock is taken before its
  // first await. The callback is asked before each transaction, so the stage ends after the third
  // one, before a fourth is made.
  const first = consolidateToviCycle(account, DOLV, () => sends() === 3);
  expect(await consolidateToviCycle(account, DOLV)).toEqual({ txids: [] });
  expect((await first).txids).toHaveLength(3);
  expect(sends()).toBe(3);
});

test("a transaction counts once, even if the response to it is lost", async () => {
  const { account, left } = await holderOf(9);
  net.next({ method: SEND, drop: true });
  const { txids, error } = await consolidateToviCycle(account, DOLV);
  expect([txids.length, error]).toEqual([1, undefined]);
  // The transaction was made only once, so the lost response didn't lead to a second merge. One
  // merge of five inputs is enough here: 9 - (5 - 1) = 5.
  expect(net.calls({ method: MAKE })).toHaveLength(1);
  expect(left().totalNumOfUTXO).toBe(5);
});

test("a response without a txid still means that the transaction was sent", async () => {
  const { account } = await holderOf(9);
  net.next({ method: SEND, body: { result: {} } });
  const { txids, error } = await consolidateToviCycle(account, DOLV);
  expect([txids.length, error, sends()]).toEqual([1, undefined, 1]);
});

// Each row has a title, the fault, the stage that the error must name, and whether a retry is
// pointless. The sponsor row lists five inputs because nine outputs are merged with five. With
// fewer, the check on the number of inputs would fail first, and the missing sponsor would go
// untested.
test.each([
  ["listing the outputs fails", { method: "kelvsnp_searchUTXOs", status: 503 }, "check", false],
  [
    "the node refuses permanently",
    { method: MAKE, rpcError: { code: -32602, message: "" } },
    "make",
    true,
  ],
  ["funds are locked", { method: MAKE, rpcError: { code: -32010, message: "" } }, "make", false],
  [
    "no sponsor agrees",
    {
      method: MAKE,
      body: {
        result: {
          unsignedTransactionData: "x",
          unsignedTransactionNvtWitnessData: "x",
          inputPrivacyLevel: Array(5).fill("pseudonym"),
        },
      },
    },
    "make",
    false,
  ],
  ["signing fails", { method: "kelvsnp_txSign", status: 500 }, "sign", false],
])("a stage ends without sending anything if %s", async (_, fault, stage, isPersistent) => {
  const { account } = await holderOf(9);
  net.next(fault);
  const result = await consolidateToviCycle(account, DOLV);
  expect(result).toMatchObject({ txids: [], error: { stage } });
  // The stage error wraps the original one, and the node's code is read from that cause. Of these
  // faults, only the refusal for invalid parameters is permanent.
  expect(isPersistentSnpError(result.error)).toBe(isPersistent);
  expect(sends()).toBe(0);
});
