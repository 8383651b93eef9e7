import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useUserStore } from "@/user/accounts/useUserStore";
import { openAccount, makeCurrent } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import type { MadeTransaction, SignedTransaction } from "../node/dazTransaction";
import { kelvPaymentSteps } from "./kelvPayment";
import { createPayment, type PaymentWatch } from "./makeSignSend";

const net = localNetwork();
const SEND = "kelvsnp_txSend";
const VIEW = "kelvsnp_transactionView";
const refused = { code: -32010, message: "Some funds are locked" };

async function payment(options?: { keepsMade: boolean }) {
  const payer = await openAccount();
  const recipient = (await openAccount("Bo")).shortAddress;
  makeCurrent(payer);
  const steps = kelvPaymentSteps(payer, {
    detectorRootKey: payer.detectorRootKey,
    privacyLevel: payer.privacyLevel,
    changeAddress: payer.shortAddress,
    makeUnsigned: true,
    fee: "200000",
    recipients: [{ amount: "15000000", recipient }],
  });
  const pauses: number[] = [];
  const kept = createPayment<MadeTransaction, SignedTransaction>({
    pause: async (ms) => void pauses.push(ms),
    ...options,
  });
  return {
    pauses,
    reset: kept.reset,
    isOpen: kept.isOpen,
    pay: (watch?: PaymentWatch<SignedTransaction>) => kept.run("rent", steps, watch),
    /** What reached the chain, less the coins that new accounts get. */
    arrived: () =>
      net.mainChain
        .payments({ address: recipient })
        .filter(({ amount }) => amount === "15000000")
        .map(({ txid }) => txid),
  };
}
const made = () => net.calls({ method: "kelvsnp_txMake" }).length;

test.each([
  ["the answer to make is lost", [{ method: "kelvsnp_txMake", drop: true }], 0, 2],
  ["the answer to sign is lost", [{ method: "kelvsnp_txSign", drop: true }], 1, 2],
  ["the answer to send is lost", [{ method: SEND, drop: true }], 1, 1],
  ["send never gets through", [{ method: SEND, status: 502 }], 1, 1],
  ["send names another transaction", [{ method: SEND, body: { result: { txid: "0" } } }], 1, 1],
  ["send is refused, and was never made", [{ method: SEND, rpcError: refused }], 1, 2],
  [
    "send is refused, and nobody tells whether it was made",
    [
      { method: SEND, rpcError: refused },
      { method: VIEW, status: 503 },
    ],
    1,
    1,
  ],
  [
    "send is done, its answer lost, and the next one refused",
    [
      { method: SEND, drop: true },
      { method: SEND, rpcError: refused },
    ],
    1,
    1,
  ],
  [
    "send never gets through, and the next one is refused",
    [
      { method: SEND, status: 502 },
      { method: SEND, rpcError: refused },
    ],
    1,
    2,
  ],
])("paid exactly once when %s", async (_, faults, failures, makes) => {
  const { pay, arrived } = await payment();
  for (const fault of faults) net.next(fault);
  for (let run = 0; run < failures; run += 1) await expect(pay()).rejects.toBeInstanceOf(Error);
  const { sendResult } = await pay();
  expect(await pay()).toMatchObject({ sendResult });
  expect(arrived()).toEqual([sendResult.txHash]);
  expect(made()).toBe(makes);
});

test("a refusal ends the payment only when the node twice knows nothing of it", async () => {
  const { pay, isOpen, pauses } = await payment();
  net.next({ method: SEND, rpcError: refused });
  await expect(pay()).rejects.toMatchObject(refused);
  expect([isOpen(), pauses, net.calls({ method: VIEW }).length]).toEqual([false, [5000], 2]);
  net.next({ method: SEND, drop: true });
  await expect(pay()).rejects.toThrow("Network Error");
  expect(isOpen()).toBe(true);
});

test("callbacks run in their order on every try; one that throws stops the run and drops no signed bytes", async () => {
  const { pay, arrived } = await payment();
  const heard: unknown[] = [];
  const watch: PaymentWatch<SignedTransaction> = {
    onStep: (step) => heard.push(step),
    onBeforeSign: () => heard.push("beforeSign"),
    onBeforeSend: () => heard.push("beforeSend"),
    onBroadcastResult: (_txid, outcome) => {
      heard.push(outcome);
      throw new Error("journal full");
    },
  };
  const complaints = jest.spyOn(console, "warn").mockImplementation(() => undefined);
  const stop = () => {
    throw new Error("order changed");
  };
  await expect(pay({ onBeforeSend: stop })).rejects.toThrow("order changed");
  expect(net.calls({ method: SEND })).toHaveLength(0);

  net.next({ method: SEND, drop: true });
  await expect(pay(watch)).rejects.toThrow("Network Error");
  expect(heard.splice(0)).toEqual([0, "beforeSign", 1, 2, "beforeSend", "unknown"]);
  await expect(pay({ onBeforeSign: stop })).rejects.toThrow("order changed");
  await pay(watch);
  expect(heard).toEqual([2, "beforeSign", 2, 2, "beforeSend", "submitted"]);
  expect([arrived().length, made()]).toEqual([1, 2]);
  complaints.mockRestore();
});

test("a run stops where the account is no longer the current one; what was made may be kept", async () => {
  const { pay, arrived } = await payment({ keepsMade: true });
  let isCurrent = true;
  const checkCurrent = () => {
    if (!isCurrent) throw new Error("account changed");
  };
  const leave = () => (isCurrent = false);
  await expect(pay({ checkCurrent, onBeforeSend: leave })).rejects.toThrow("account changed");
  expect(net.calls({ method: SEND })).toHaveLength(0);
  isCurrent = true;
  await pay({ checkCurrent });
  expect([arrived().length, made()]).toEqual([1, 1]);
});

test("two presses are one payment; after a reset the same one is paid again", async () => {
  const { pay, reset, arrived } = await payment();
  const [first, second] = await Promise.all([pay(), pay()]);
  expect(first).toEqual(second);
  reset();
  await pay();
  expect(arrived()).toHaveLength(2);
});

test("a payment stays with the network that it began on", async () => {
  const { pay, arrived } = await payment();
  await pay({
    onBeforeSign: () =>
      useUserStore.getState().changeCurrentAccountNetworkMode(DEFAULT_NETWORK_MODE.TEST_NET_2),
  });
  expect(arrived()).toHaveLength(1);
  expect(net.calls({ path: "/net/test/" })).toHaveLength(0);
});
