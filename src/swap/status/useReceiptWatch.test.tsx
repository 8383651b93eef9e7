import { renderHook } from "@testing-library/react";
import type { SwapOrder } from "../relay/order";
import { useReceiptWatch } from "./useReceiptWatch";

const mockWaitForReceipt = jest.fn(async () => "success");
let mockIsOffline = true;

jest.mock("@/otherassets/chains/evm/evmOutcome", () => {
  if (mockIsOffline) throw new Error("Loading chunk failed");
  return { waitForEvmReceiptStatus: mockWaitForReceipt };
});

test("a deposit is still watched if the code for its chain can't be loaded at first", async () => {
  jest.useFakeTimers();
  const order = { direction: "buy_nvt", status: "pending" } as SwapOrder;
  const place = {
    networkMode: "MAIN_NET",
    swapId: "1",
    accountAddress: "kel1",
    network: "ethereum" as const,
    wallet: "0x1",
  };
  renderHook(() => useReceiptWatch(order, place, { state: "none" }, "0x2"));
  await jest.advanceTimersByTimeAsync(5000);
  mockIsOffline = false;
  await jest.advanceTimersByTimeAsync(10_000);
  expect(mockWaitForReceipt).toHaveBeenCalledWith("MAIN_NET", "ethereum", "0x2");
});
