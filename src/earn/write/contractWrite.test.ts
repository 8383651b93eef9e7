import type { Hex } from "viem";
import { toast } from "@/base/toast/toast";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { keptTransfers, loadKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { useUnsettledTransferStore } from "@/otherassets/kept/useUnsettledTransferStore";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { waitUntil } from "../../../tools/test/waitUntil";
import { ZIREDAbi } from "../contracts/tokenAbis";
import { depositVexaToZired, stakeVexa, unwrapZiredToVexa } from "../staking/vexaStaking";
import { useWrappedCoinStore, wrappedAmountOf } from "../staking/useWrappedCoinStore";
import { runFlow, type Write } from "./contractWrite";
import { settleWrites } from "./settleWrite";
import type { EarnFlow } from "./writeNote";

const net = localNetwork();
const networkMode = "MAIN_NET";
const privateKey = `0x${"c3".repeat(32)}` as const;
const account = { networkMode, privateKey, address: evmAccountOf(privateKey).address };
const SEND = "eth_sendRawTransaction";
const ZIRED = "0x00000000000000000000000000000000000b0001";
const TENTH = 10n ** 17n;
const chain = { chain: "vexa" } as const;

const flow: EarnFlow = {
  name: "wrap",
  success: { key: "tradeAndEarn:swap.swapSuccess" },
  failure: { key: "tradeAndEarn:swap.swapFailed" },
};
const wrap = (write: Write) => depositVexaToZired(account, write, TENTH);
const unwrap = (amount: bigint) => (write: Write) => unwrapZiredToVexa(account, write, amount);
const held = () =>
  createVexaClient(networkMode).readContract({
    address: ZIRED,
    abi: ZIREDAbi,
    functionName: "balanceOf",
    args: [account.address as Hex],
  }) as Promise<bigint>;
const sent = () => net.calls({ method: SEND }).length;
let before = 0n;

beforeEach(async () => {
  jest.restoreAllMocks();
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  for (const level of ["log", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
  await loadMainNetConfig();
  useUnsettledTransferStore.setState({ transfers: {} });
  useWrappedCoinStore.setState({ entries: [] });
  await createVexaClient(networkMode).getBalance({ address: account.address as Hex });
  before = await held();
});

test("a successful write updates its store and leaves no record", async () => {
  await runFlow(account, flow, wrap);
  expect(await held()).toBe(before + TENTH);
  expect(wrappedAmountOf(account)).toBe(TENTH);
  expect(keptTransfers()).toEqual([]);
});

test.each([
  ["the contract would revert", unwrap(10n ** 30n), "transfer amount exceeds balance"],
  [
    "there is no contract at the address",
    (write: Write) =>
      write({ step: "x", address: `0x${"7".repeat(40)}`, abi: ZIREDAbi, functionName: "pause" }),
    "Contract addresses not configured",
  ],
  [
    "the contract has no address",
    (write: Write) =>
      write({ step: "x", address: undefined, abi: ZIREDAbi, functionName: "pause" }),
    "Contract addresses not configured",
  ],
] as const)("nothing is sent if %s", async (_, steps, reason) => {
  await expect(runFlow(account, flow, steps)).rejects.toThrow(reason);
  expect(sent()).toBe(0);
  expect(keptTransfers()).toEqual([]);
});

test("without VEXA, users are told that it pays the fee, whether the node says so early or late", async () => {
  const poorKey = `0x${"c4".repeat(32)}` as const;
  const poor = { networkMode, privateKey: poorKey, address: evmAccountOf(poorKey).address };
  net.evmNodes.change({ welcomeCoins: false });
  const call = { step: "x", address: ZIRED, abi: ZIREDAbi, functionName: "approve" } as const;
  const approve = (write: Write) => write({ ...call, args: [account.address, 1n] });
  const text = "Your wallet does not have sufficient VEXA balance to cover gas fee.";
  await expect(runFlow(poor, flow, approve)).rejects.toThrow(text);
  const message = "insufficient funds for gas * price + value: address 0x1 have 0 want 9";
  net.next({ method: SEND, rpcError: { code: -32_000, message }, times: 9 });
  await expect(runFlow(account, flow, approve)).rejects.toThrow(text);
  await expect(runFlow(account, { name: "other" }, wrap)).rejects.toThrow(/cover the amount plus/);
});

test("a transaction isn't sent if its deadline passes while it's being prepared", async () => {
  net.next({ method: "eth_estimateGas", delay: 600 });
  const endsAt = Date.now() + 300;
  const late = runFlow(account, flow, (write) => wrap((step) => write({ ...step, endsAt })));
  await expect(late).rejects.toMatchObject({ name: "WriteError" });
  expect(sent()).toBe(0);
  expect(keptTransfers()).toEqual([]);
});

test("a write succeeds and pays only once, even if the response is lost", async () => {
  net.next({ method: SEND, drop: true });
  await runFlow(account, flow, wrap);
  expect(await held()).toBe(before + TENTH);
});

test("a flow can't be started again while its transaction has no outcome, and a lost transaction is sent again", async () => {
  net.evmNodes.lose({ ...chain, network: "main" });
  const first = runFlow(account, flow, wrap);
  await waitUntil(() => keptTransfers().length === 1 && sent() === 1);
  await expect(runFlow(account, flow, wrap)).rejects.toMatchObject({
    messageKey: "otherAssets:send.previousTransferPendingHint",
  });
  await settleWrites();
  await first;
  expect(await held()).toBe(before + TENTH);
  await runFlow(account, { name: "other" }, unwrap(1n));
});

test.each([
  ["success", true, { type: "success", text1: "Swap successful!" }],
  [
    "that the flow must be started again",
    false,
    { type: "info", text1: expect.stringContaining("Start it again") },
  ],
])(
  "a finished transaction counts only once, even if the app closes before its record is removed, and one toast reports %s",
  async (_, isLast, text) => {
    const showToast = jest.spyOn(toast, "show");
    net.evmNodes.holdBlocks({ ...chain, hold: true });
    void runFlow(account, flow, (write) => depositVexaToZired(account, write, TENTH, isLast));
    await waitUntil(() => sent() === 1 && keptTransfers().some(({ isSent }) => isSent));
    const { transfers } = useUnsettledTransferStore.getState();
    net.evmNodes.holdBlocks({ ...chain, hold: false });
    await net.evmNodes.mine(chain);
    await waitUntil(() => wrappedAmountOf(account) === TENTH && keptTransfers().length === 0);
    // Put the record back, as if the app had closed after updating the store but before removing the record.
    useUnsettledTransferStore.setState({ transfers });
    await loadKeptTransfers();
    await settleWrites();
    expect(wrappedAmountOf(account)).toBe(TENTH);
    expect(keptTransfers()).toEqual([]);
    expect(showToast).toHaveBeenCalledTimes(1);
    expect(showToast.mock.lastCall?.[0]).toMatchObject(text);
  },
);

test("a transaction that reverts in its block fails and leaves no record", async () => {
  net.evmNodes.holdBlocks({ ...chain, hold: true });
  const failing = runFlow(account, flow, unwrap(10n ** 18n)).catch((error: Error) => error.message);
  await waitUntil(() => keptTransfers().some(({ isSent }) => isSent));
  await net.evmNodes.setTokenBalance({
    ...chain,
    of: account.address,
    token: "ZIRED",
    amount: "0",
  });
  net.evmNodes.holdBlocks({ ...chain, hold: false });
  await net.evmNodes.mine(chain);
  expect(await failing).toBe("Transaction reverted");
  expect(keptTransfers()).toEqual([]);
});

test("VEXA that was wrapped for a failed stake is used by the next one, and not wrapped again", async () => {
  const stake = (amount: bigint) =>
    runFlow(account, { name: "vexa stake" }, (write) => stakeVexa(account, write, amount, 30));
  await net.vexaStaking.pause({ stake: "VEXA" });
  await expect(stake(TENTH)).rejects.toThrow("EnforcedPause");
  expect(await held()).toBe(before + TENTH);
  await net.vexaStaking.pause({ stake: "VEXA", paused: false });
  await stake(TENTH);
  expect(await held()).toBe(before);
  expect(wrappedAmountOf(account)).toBe(0n);
  // Nothing is left over from earlier now, so the full amount is wrapped.
  await stake(2n * TENTH);
  expect(await held()).toBe(before);
});
