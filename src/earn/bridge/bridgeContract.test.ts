/*
 * Runs the bridge's contract calls against a local network, through the same `runFlow` and stores
 * that the app uses. The tests hold a step open, with an unresolved promise, a slow response or
 * withheld blocks, and then check what else may happen meanwhile. They cover deposits and refunds
 * excluding each other, and orders being saved exactly once from their transaction.
 */
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { keptTransfers, loadKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { useUnsettledTransferStore } from "@/otherassets/kept/useUnsettledTransferStore";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { waitUntil } from "../../../tools/test/waitUntil";
import { runFlow } from "../write/contractWrite";
import { settleWrites } from "../write/settleWrite";
import { PreviousStepPendingError } from "../write/writeErrors";
import { bridgeFlows } from "../write/writeNote";
import { createWKELVtoKELVOrder, refundOrder, sendWKELVToDeposit } from "./bridgeContract";
import type { BridgeOrderRecord } from "./order";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";

const net = localNetwork();
const networkMode = "MAIN_NET";
const privateKey = `0x${"b7".repeat(32)}` as const;
const account = { networkMode, privateKey, address: evmAccountOf(privateKey).address };
/**
 * Counts the transactions that reached the node. Comparing it before and after shows whether a
 * flow sent anything.
 */
const sent = () => net.calls({ method: "eth_sendRawTransaction" }).length;

beforeEach(async () => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
  await loadMainNetConfig();
  // The first read makes the local network fund the wallet.
  await createVexaClient(networkMode).getBalance({ address: account.address as `0x${string}` });
});

test("an order's refund can't start while its deposit is being prepared, and vice versa", async () => {
  const made = await runFlow(account, { name: "order" }, (write) =>
    createWKELVtoKELVOrder(account, write, { amount: "1", norvaneAddress: "kel1" }),
  );
  const { orderId } = made;
  const order: BridgeOrderRecord = {
    ...made,
    direction: "WKELV_TO_KELV",
    amount: "1",
    norvaneAddress: "kel1",
    vexaAddress: account.address,
    networkMode,
    createdAt: Date.now(),
    status: "pending",
    statusUpdatedAt: 0,
  };
  const before = sent();
  // `readOrder` is a parameter so that a test can decide when, and whether, the deposit gets past
  // reading its order.
  const pay = (readOrder: () => Promise<BridgeOrderRecord>) =>
    runFlow(account, { name: bridgeFlows.deposit(orderId) }, (write) =>
      sendWKELVToDeposit(account, write, orderId, readOrder),
    );
  const refund = () =>
    runFlow(account, { name: bridgeFlows.refund(orderId) }, (write) =>
      refundOrder(account, write, orderId),
    );

  let fail: (() => void) | undefined;
  // This promise never settles by itself. The deposit has already passed its check for a refund
  // and waits here, before signing, until `fail` is called.
  const paying = pay(() => new Promise((_, reject) => (fail = () => reject(new Error()))));
  // `fail` is set only when the deposit calls `readOrder`, so the refund below can't start too
  // early.
  while (!fail) await new Promise((next) => setTimeout(next, 5));
  await expect(refund()).rejects.toThrow(PreviousStepPendingError);
  fail();
  // The empty error from `readOrder` is replaced with the translated message about the network.
  await expect(paying).rejects.toThrow("Network connection is unstable");
  expect(sent()).toBe(before);

  // The slow gas estimate keeps the refund unfinished while the deposit is attempted.
  net.next({ method: "eth_estimateGas", delay: 500 });
  const refunding = refund();
  // The deposit is refused before it calls `readOrder`, since it checks for a refund first.
  await expect(pay(async () => order)).rejects.toThrow(PreviousStepPendingError);
  await refunding;
  // Just the refund was sent. Neither of the two deposits got as far as a transaction.
  expect(sent()).toBe(before + 1);
});

const orders = () => useBridgeOrdersStore.getState().orders;

test("creating an order succeeds once the order is saved, even if the node fails right after that", async () => {
  useBridgeOrdersStore.setState({ orders: [] });
  // A change to the store means the order was just saved, so the failure is set up for the next
  // contract read after that point.
  const unsubscribe = useBridgeOrdersStore.subscribe(() =>
    net.next({ method: "eth_call", status: 503 }),
  );
  const made = await runFlow(account, { name: "bridge order" }, (write) =>
    createWKELVtoKELVOrder(account, write, { amount: "1", norvaneAddress: "kel1" }),
  ).finally(unsubscribe);
  // The returned order is the stored one, because `createWKELVtoKELVOrder` finds it in the store
  // by its transaction hash.
  expect(orders()).toEqual([made]);
});

test("an order on the chain is saved exactly once, even if the app closes before the transaction's record is removed", async () => {
  const chain = { chain: "vexa" } as const;
  useBridgeOrdersStore.setState({ orders: [] });
  // Without new blocks, the transaction stays unconfirmed, which gives the test time to copy its
  // record.
  net.evmNodes.holdBlocks({ ...chain, hold: true });
  const making = runFlow(account, { name: "bridge order" }, (write) =>
    createWKELVtoKELVOrder(account, write, { amount: "1.5", norvaneAddress: "kel1" }),
  );
  await waitUntil(() => keptTransfers().some(({ isSent }) => isSent));
  const signedBy = Date.now();
  // The copy is taken while the record still exists. Once the order is saved, the record is
  // removed, and `settleAgain` needs it to put it back.
  const { transfers } = useUnsettledTransferStore.getState();
  net.evmNodes.holdBlocks({ ...chain, hold: false });
  await net.evmNodes.mine(chain);
  await waitUntil(() => keptTransfers().length === 0);
  await making;
  const [order] = orders();
  expect(order).toMatchObject({
    direction: "WKELV_TO_KELV",
    amount: "1.5",
    norvaneAddress: "kel1",
    vexaAddress: account.address,
    networkMode,
    status: "pending",
    orderId: expect.stringMatching(/^\d+$/),
    depositAddress: expect.stringMatching(/^0x/),
  });
  // The order's time limit starts when the user presses the button, even if the order is found much later.
  expect(order!.createdAt).toBeLessThanOrEqual(signedBy);

  // As if the app had closed after saving the order but before removing the transaction's record.
  const settleAgain = async () => {
    // Restores the record and settles it as a new run of the app would. Each time, the record must
    // be gone afterwards, whether or not an order was added.
    useUnsettledTransferStore.setState({ transfers });
    await loadKeptTransfers();
    await settleWrites();
    expect(keptTransfers()).toEqual([]);
  };
  await settleAgain();
  // The order with this transaction is already there, so settling adds no duplicate.
  expect(orders()).toEqual([order]);

  // If the bridge's contract is replaced, order numbers start over, so an old order can have the same number.
  const older = { ...order!, txHash: "0x1", depositTxHash: "0x2", status: "complete" };
  useBridgeOrdersStore.setState({ orders: [older] });
  await settleAgain();
  // Both orders have the same number but different transaction hashes, so the new one is added in
  // front and the older one keeps its data.
  expect(orders()).toEqual([order, older]);
});
