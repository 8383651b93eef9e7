import { renderHook, waitFor } from "@testing-library/react";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { queryClient } from "@/base/query/queryClient";
import { appState } from "@/platform/appState";
import type { AppStateName } from "@/platform/appState/types";
import { backgroundTasks } from "@/platform/backgroundTasks";
import { localNotifications } from "@/platform/localNotifications";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { useToviConsolidationActivityStore } from "../../payment/outputs/useToviConsolidationActivityStore";
import { nvtDetailKey } from "../../tokens/tokenQueries";
import {
  backgroundConsolidationTask,
  cancelBackgroundConsolidation,
  scheduleBackgroundConsolidation,
} from "./backgroundMerge";
import { BACKGROUND_CONSOLIDATION_TASK } from "./backgroundTaskName";
import { useBackgroundConsolidationSchedule } from "./useBackgroundConsolidationSchedule";

const net = localNetwork();
const MINUTE = 60_000;

jest.spyOn(console, "log").mockImplementation(() => undefined);
jest.spyOn(console, "warn").mockImplementation(() => undefined);
const state = jest.spyOn(appState, "current");
const clock = jest.spyOn(Date, "now");

beforeEach(() => {
  state.mockReturnValue("background");
  clock.mockReturnValue(0);
});

async function leaveAppWith(outputs: number, change: object = {}) {
  const account = { ...(await createTestAccount()), ...change };
  if (outputs > 4) {
    const { shortAddress: to } = account;
    net.mainChain.seed({ to, amount: "700", asset: "DOLV", outputs: outputs - 4 });
  }
  makeCurrent(account);
  expect(await scheduleBackgroundConsolidation()).toBe(true);
}
const sends = () => net.calls({ method: "kelvsnp_txSend" }).length;
const schedule = async () => {
  const options = await backgroundTasks.options(BACKGROUND_CONSOLIDATION_TASK);
  return options && Object.values(options);
};
const runAt = async (minutes: number) => {
  clock.mockReturnValue(minutes * MINUTE);
  await backgroundConsolidationTask();
  return schedule();
};
const until = (minutes: number) => [1, String(minutes * MINUTE)];

test("the task runs often while merging makes progress, rarely while it waits, and for one more day after everything is merged", async () => {
  await leaveAppWith(9);
  expect(await schedule()).toEqual(until(15));
  expect(await runAt(2)).toEqual(until(17));
  expect(sends()).toBe(1);
  // When the app is opened, its countdown starts from this time.
  expect(useToviConsolidationActivityStore.getState().lastStage?.sentAt).toBe(2 * MINUTE);
  expect(await runAt(16)).toEqual(until(17));
  expect(await runAt(18)).toEqual([15]);
  expect(await runAt(33)).toEqual([15]);
  net.mainChain.mine({ blocks: 3 });
  expect(await runAt(48)).toEqual(until(48 + 24 * 60));
  expect(await runAt(24 * 60)).toEqual(until(48 + 24 * 60));
  expect(await runAt(49 + 24 * 60)).toBeUndefined();
  expect(sends()).toBe(1);
});

test("a permanent refusal ends the schedule, and a temporary failure leaves it as it is", async () => {
  await leaveAppWith(9);
  net.next({ method: "kelvsnp_nvtView", status: 503 });
  await expect(runAt(1)).rejects.toBeInstanceOf(Error);
  expect(await schedule()).toEqual(until(15));
  const rpcError = { code: -32013, message: "The sponsor lacks KELV" };
  net.next({ method: "kelvsnp_txMakeNVTTransfer", rpcError });
  expect(await runAt(2)).toBeUndefined();
});

test("no requests are made without the keys, or while the app is in the foreground", async () => {
  await leaveAppWith(9, { spendKeyRootSeed: undefined });
  const before = net.calls().length;
  expect(await runAt(1)).toEqual(until(15));
  state.mockReturnValue("active");
  expect(await runAt(2)).toEqual(until(15));
  expect(net.calls()).toHaveLength(before);
  await cancelBackgroundConsolidation();
  expect(await schedule()).toBeUndefined();
});

test("the notice about merging is removed even if the user returns before it's shown", async () => {
  const account = await createTestAccount();
  makeCurrent(account);
  const identifier = DOLV_IDENTIFIERS.main;
  const key = nvtDetailKey(account, identifier, account.networkMode);
  queryClient.setQueryData(key, { identifier, totalNumOfUTXO: 9 });
  const steps: string[] = [];
  jest.spyOn(localNotifications, "isAllowed").mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 20));
    return true;
  });
  jest.spyOn(localNotifications, "show").mockImplementation(async () => void steps.push("show"));
  jest
    .spyOn(localNotifications, "dismiss")
    .mockImplementation(async () => void steps.push("dismiss"));
  let become: (state: AppStateName) => void = () => undefined;
  jest.spyOn(appState, "onChange").mockImplementation((listener) => {
    become = listener;
    return () => undefined;
  });
  renderHook(() => useBackgroundConsolidationSchedule([identifier]));
  become("background");
  become("active");
  await waitFor(() => expect(steps).toEqual(["show", "dismiss"]));
});
