import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { waitUntil } from "../../../../tools/test/waitUntil";
import { useNvtTransferFlightStore } from "../../payment/outputs/useNvtTransferFlightStore";
import { useToviConsolidationActivityStore } from "../../payment/outputs/useToviConsolidationActivityStore";
import { getNVTView } from "../../tokens/tokenClient";
import { createMergeRunner } from "./mergeRunner";

const net = localNetwork();
const identifier = DOLV_IDENTIFIERS.main;
const MAKE = "kelvsnp_txMakeNVTTransfer";
const MINUTE = 60_000;

jest.spyOn(console, "log").mockImplementation(() => undefined);
const warn = jest.spyOn(console, "warn").mockImplementation(() => undefined);
beforeAll(() => useUserStore.persist.whenLoaded());
beforeEach(() => {
  warn.mockClear();
  useToviConsolidationActivityStore.setState({ lastStage: undefined });
});

/** An account with this many outputs of the dollar token. `poll` does what the app does each time it checks them. */
async function holder(outputs: number) {
  const account = await createTestAccount();
  const { shortAddress: to, detectorRootKey, privacyLevel } = account;
  net.mainChain.seed({ to, amount: "700", asset: "DOLV", outputs: outputs - 4 });
  makeCurrent(account);
  const serverConfig = { nvtConfig: [{ identifier, autoConsolidate: true }] };
  useServerConfigStore.setState({ serverConfig });
  let time = 0;
  const { advance, forget } = createMergeRunner(() => time);
  return {
    forget,
    poll: async () => {
      const item = await getNVTView({ detectorRootKey, privacyLevel, identifier });
      return advance({ account, item: item! });
    },
    wait: (ms: number) => (time += ms),
  };
}
const hasMerged = () => useToviConsolidationActivityStore.getState().lastStage !== undefined;
const makes = () => net.calls({ method: MAKE }).length;
const sends = () => net.calls({ method: "kelvsnp_txSend" }).length;

test("merging starts after two checks in a row that find too many outputs, but not during a payment", async () => {
  const { poll } = await holder(9);
  const { begin, end } = useNvtTransferFlightStore.getState();
  expect(await poll()).toBe("poll again");
  begin();
  expect([await poll(), makes()]).toEqual([undefined, 0]);
  end();
  expect(await poll()).toBeUndefined();
  await waitUntil(hasMerged);
  expect(sends()).toBe(1);
  expect(await poll()).toBe("wait");
  net.mainChain.mine({ blocks: 3 });
  expect(await poll()).toBe("wait");
  expect(sends()).toBe(1);
});

test.each([
  ["a permanent refusal", { rpcError: { code: -32013, message: "no" } }, 10],
  ["a temporary failure", { status: 503 }, 1],
])("after %s, the runner waits before it tries again", async (_, fault, minutes) => {
  const { poll, wait } = await holder(9);
  net.next({ method: MAKE, ...fault });
  await poll();
  await poll();
  // The runner logs this after the stage has failed.
  await waitUntil(() => warn.mock.calls.some(([text]) => String(text).includes("round failed")));
  wait(minutes * MINUTE - 1);
  await poll();
  await poll();
  expect(makes()).toBe(1);
  wait(1);
  await poll();
  await waitUntil(hasMerged);
  expect(sends()).toBe(1);
});

test("a failure for one account doesn't delay merging for the next one", async () => {
  const { poll, forget } = await holder(9);
  net.next({ method: MAKE, delay: 100, rpcError: { code: -32013, message: "no" } });
  await poll();
  await poll();
  await waitUntil(() => makes() === 1);
  forget();
  await waitUntil(() => warn.mock.calls.some(([text]) => String(text).includes("round failed")));
  await poll();
  await poll();
  await waitUntil(hasMerged);
  expect(sends()).toBe(1);
});
