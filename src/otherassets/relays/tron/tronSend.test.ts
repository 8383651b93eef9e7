import { TronWeb } from "tronweb";
import type * as WaitModule from "@/base/async/wait";
import { setDependencies } from "@/base/dependencies/dependencies";
import { secureStore } from "@/platform/secureStore";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { getTRC20TokenBalance } from "../../chains/tron/tronReads";
import { otherAssetsSection } from "../../endpoints/urls";
import type { SavedTronForward } from "../saved/savedRequest";
import { readGaslessSubmission } from "../saved/submissionStore";
import { executeTronGaslessSend, type TronGaslessSend } from "./executeTronGaslessSend";
import { tronForwardKey } from "./savedForward";
import { buildTronGaslessForwardRequest, readTronGaslessNonceUsed } from "./tronForwarder";
import { resolveTronGaslessContracts } from "./tronRules";

// The real pauses between polls would only make the tests slower.
jest.mock("@/base/async/wait", () => {
  const { wait, ...rest } = jest.requireActual<typeof WaitModule>("@/base/async/wait");
  return { ...rest, wait: (ms: number, signal?: AbortSignal) => wait(ms / 100, signal) };
});

const net = localNetwork();
const privateKey = "11".repeat(32);
const addressOf = (key: string) => TronWeb.address.fromPrivateKey(key) as string;
const me = addressOf(privateKey);
const friend = addressOf("22".repeat(32));
const stranger = addressOf("33".repeat(32));
const saved = () => readGaslessSubmission(tronForwardKey("MAIN_NET", me));

let send: TronGaslessSend;
beforeEach(async () => {
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  net.tron.change({ welcomeCoins: false });
  await net.tronRelay.change({ pause: 10 });
  await loadMainNetConfig();
  await secureStore.removeItem(tronForwardKey("MAIN_NET", me));
  await net.tron.pay({ to: me, amount: "9000000", token: "USDT" });
  send = {
    networkMode: "MAIN_NET",
    privateKey,
    from: me,
    to: friend,
    recipientAmount: "2000000",
    fee: 500_000n,
    contracts: resolveTronGaslessContracts("MAIN_NET", otherAssetsSection())!,
  };
});

const outcomeOf = (change: Partial<TronGaslessSend> = {}) =>
  executeTronGaslessSend({ ...send, ...change }).then(
    () => "sent",
    (error: Error & { code?: string | number }) => error.code ?? error.message,
  );
const posted = () => net.calls({ path: "/forward", method: "POST" });

test("an address without TRX can send USDT twice, with an approval before the first transfer", async () => {
  const phases: string[] = [];
  const onPhase = (phase: string) => phases.push(phase);
  const first = await executeTronGaslessSend({ ...send, onPhase });
  expect(first).toMatchObject({ fee: "500000", totalAmount: "2500000" });
  expect(phases).toEqual(["checking", "approving", "signing", "submitting", "polling"]);
  const second = await executeTronGaslessSend(send);
  const balance = await getTRC20TokenBalance("MAIN_NET", friend, send.contracts.tokenAddress);
  expect(balance.balance).toBe(4_000_000n);
  const paid = { to: friend, amount: "2000000", fee: "500000" };
  expect(await net.tronRelay.paid()).toMatchObject([
    { ...paid, hash: second.txId },
    { ...paid, hash: first.txId },
  ]);
  expect(await saved()).toBeNull();
});

describe("a transfer is paid exactly once", () => {
  const post = { path: "/forward", method: "POST" };
  const read = { path: "/forward/", method: "GET" };
  test.each([
    ["the response to the post is lost", [{ ...post, drop: true }], ["OUTCOME_OPEN", "sent"]],
    ["the relay is down", [{ ...post, status: 503 }], ["OUTCOME_OPEN", "sent"]],
    ["status requests fail for a while", [{ ...read, status: 503, times: 4 }], ["sent"]],
    [
      "two status requests in a row are rejected",
      [{ ...read, status: 403, times: 2 }],
      ["OUTCOME_OPEN", "sent"],
    ],
    [
      "a gateway rejects the second post",
      [
        { ...post, status: 502 },
        { ...post, status: 403 },
      ],
      ["OUTCOME_OPEN", "OUTCOME_OPEN", "sent"],
    ],
  ])("even if %s", async (_, faults, outcomes) => {
    faults.forEach((fault) => net.next(fault));
    // If more than one run is expected, the relay holds the transfer back, so that it's still pending when the first
    // run ends.
    const onPrepared = () => net.tronRelay.hold({ hold: outcomes.length > 1 });
    for (const [run, outcome] of outcomes.entries()) {
      expect(await outcomeOf(run === 0 ? { onPrepared } : {})).toBe(outcome);
      net.tronRelay.hold({ hold: false });
      // The saved request keeps its own fee.
      await net.tronRelay.change({ fee: "700000" });
    }
    const bodies = new Set(posted().map(({ body }) => JSON.stringify(body)));
    expect(bodies.size).toBe(1);
    expect(await net.tronRelay.paid()).toMatchObject([{ amount: "2000000", fee: "500000" }]);
    expect(await saved()).toBeNull();
  });
});

test("a transfer with an unknown outcome blocks the next one until its deadline has passed", async () => {
  const ended = jest.fn();
  setDependencies({ buyOrders: async () => ({ onRequestEnded: ended }) as never });
  net.next({ path: "/forward", method: "POST", status: 503 });
  expect(await outcomeOf({ buyOrderId: "order" })).toBe("OUTCOME_OPEN");
  expect(await outcomeOf()).toBe("PREVIOUS_PENDING");
  expect(await outcomeOf({ buyOrderId: "order", to: stranger })).toBe("PREVIOUS_PENDING");
  net.tron.moveClock({ seconds: 600 });
  expect(await outcomeOf({ to: stranger })).toBe("sent");
  expect(ended.mock.calls).toMatchObject([[{ buyOrderId: "order" }, { state: "unpaid" }]]);
  expect(await net.tronRelay.paid()).toMatchObject([{ to: stranger }]);
});

test("if the fee has risen since the user saw it, the transfer fails before an approval is sent", async () => {
  await net.tronRelay.change({ fee: "700000" });
  expect(await outcomeOf()).toBe("TERMS_CHANGED");
  expect(net.calls({ path: "/approve", method: "POST" })).toHaveLength(0);
  expect(await outcomeOf({ fee: 700_000n })).toBe("sent");
});

test("a transfer that the relay rejects leaves no request and can be made again", async () => {
  net.tronRelay.endNext({ status: "rejected" });
  expect(await outcomeOf()).toBe("STATUS_FAILED");
  expect(await saved()).toBeNull();
  const refusal = { code: 10003, data: { reason: "PENDING" }, message: "pending" };
  net.next({ path: "/forward", method: "POST", body: refusal });
  expect(await outcomeOf()).toBe(10003);
  expect(await saved()).toBeNull();
  expect(await outcomeOf()).toBe("sent");
});

describe("anyone can still carry out a failed transfer", () => {
  const nonces = () => posted().map(({ body }) => (body as SavedTronForward["body"]).request.nonce);
  const fail = async (change: Partial<TronGaslessSend> = {}) => {
    net.tronRelay.endNext({ status: "failed" });
    expect(await outcomeOf(change)).toBe("STATUS_FAILED");
  };
  const refuse = () =>
    net.next({ path: "/forward", method: "POST", body: { code: 10001, message: "used before" } });

  test("so the next one to the same recipient has the same nonce, unless the relay rejects that", async () => {
    await fail();
    await fail({ to: stranger });
    expect(await outcomeOf({ recipientAmount: "1000000" })).toBe("sent");
    const [first, other, replacement] = nonces();
    expect(replacement).toBe(first);
    expect(other).not.toBe(first);

    refuse();
    expect(await outcomeOf({ to: stranger, recipientAmount: "1000000" })).toBe(10001);
    expect(await outcomeOf({ to: stranger })).toBe("sent");
    const [rejected, last] = nonces().slice(3);
    expect(rejected).toBe(other);
    expect(last).not.toBe(other);
  });

  test("so it isn't made again once someone has, even after other payments and a rejection", async () => {
    await fail();
    refuse();
    await outcomeOf();
    await fail({ to: stranger });
    const count = posted().length;
    const used = { result: { result: true }, constant_result: ["1".padStart(64, "0")] };
    net.next({ path: "triggerconstantcontract", body: used });
    expect(await outcomeOf()).toBe("ALREADY_EXECUTED");
    expect(posted()).toHaveLength(count);

    setDependencies({ buyOrders: async () => ({ onRequestEnded: () => undefined }) as never });
    const order = { buyOrderId: "order" };
    await fail(order);
    // An order stays paid, however often the user tries again.
    for (let attempt = 0; attempt < 2; attempt += 1) {
      net.next({ path: "triggerconstantcontract", body: used });
      expect(await outcomeOf(order)).toBe("ALREADY_EXECUTED");
    }
  });
});

test("a transfer counts as paid if the relay confirms it without reporting its transaction, or if its saved request is damaged", async () => {
  net.next({ path: "/forward/", body: { code: 0, data: { status: "included" } }, times: 2 });
  expect(await outcomeOf()).toBe("ALREADY_EXECUTED");
  await secureStore.setItem(tronForwardKey("MAIN_NET", me), "{}");
  expect(await outcomeOf()).toBe("ALREADY_EXECUTED");
  expect(await outcomeOf()).toBe("sent");
});

test("no transfer is posted if the order has ended, the balance is too low, or the amount is invalid", async () => {
  const onPrepared = () => Promise.reject(new Error("order is over"));
  expect(await outcomeOf({ onPrepared })).toBe("order is over");
  expect(await saved()).toBeNull();
  expect(await outcomeOf({ recipientAmount: "8600000" })).toBe("INSUFFICIENT_BALANCE");
  expect(await outcomeOf({ recipientAmount: "1.5" })).toBe("INVALID_AMOUNT");
  expect(posted()).toHaveLength(0);
});

test.each([
  ["18446744073709551615", "2500000", undefined],
  ["18446744073709551616", "2500000", "Nonce must be a uint64 decimal string"],
  ["1", "500000", "Amount must be greater than fee"],
  ["1", "2.5", "Amount and fee must be uint256 decimal strings"],
])(
  "a request must have a 64-bit nonce and a whole amount above the fee: nonce %s, amount %s",
  (nonce, totalAmount, refusal) => {
    const signingState = { flatFee: "500000", nonce, chainId: 1, chainTimestampSeconds: 1000 };
    const build = () =>
      buildTronGaslessForwardRequest({ from: me, to: friend, totalAmount, signingState });
    if (refusal) expect(build).toThrow(refusal);
    else expect(build()).toMatchObject({ nonce, deadline: "1540" });
  },
);

test("checking a nonce fails if the node fails, instead of reporting the nonce as unused", async () => {
  net.next({ path: "triggerconstantcontract", status: 503 });
  const question = { networkMode: "MAIN_NET", owner: me, nonce: "1" };
  const { forwarderAddress } = send.contracts;
  await expect(readTronGaslessNonceUsed({ ...question, forwarderAddress })).rejects.toThrow("503");
});
