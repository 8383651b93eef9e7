/*
 * Renders the watch for a pending buy and checks that failing to load the chain's code only delays
 * the finding of a reverted deposit.
 */
import { act, renderHook } from "@testing-library/react";
import type { DepositPlace } from "../payment/knownDeposit";
import type { SwapOrder } from "../relay/order";
import { useReceiptWatch } from "./useReceiptWatch";

/**
 * Jest hoists the mock above the imports, and its factory may use this variable only because the
 * name starts with "mock".
 */
let mockIsOffline = true;
// Runs when the hook imports the module during a check, so throwing here acts like a chunk that
// can't be loaded.
jest.mock("@/otherassets/chains/evm/evmOutcome", () => {
  if (mockIsOffline) throw new Error("Loading chunk 7 failed");
  return { waitForEvmReceiptStatus: async () => "reverted" };
});

const order: SwapOrder = {
  swap_id: "a",
  direction: "buy_nvt",
  status: "pending",
  chain: "bsc",
  token: "usdt",
};
const place: DepositPlace = {
  networkMode: "MAIN_NET",
  swapId: "a",
  accountAddress: "",
  network: "bnb-smart-chain",
  wallet: `0x${"1".repeat(40)}`,
};

test("a failed deposit is noticed even if the code for its chain couldn't be loaded at first", async () => {
  jest.useFakeTimers();
  const { result } = renderHook(() => useReceiptWatch(order, place, { state: "none" }, "0x1"));
  await act(() => jest.advanceTimersByTimeAsync(1000));
  expect(result.current.finding).toBeUndefined();
  mockIsOffline = false;
  // Long enough to get past the 10 seconds that the hook waits between checks.
  await act(() => jest.advanceTimersByTimeAsync(20_000));
  expect(result.current.finding).toBe("failed");
  jest.useRealTimers();
});
