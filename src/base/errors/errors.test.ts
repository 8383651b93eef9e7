import { i18n } from "@/i18n/i18n";
import { ApiError, getErrorTransKey } from "./apiError";
import { getTaskExecutionState } from "./taskExecutionState";
import { getTronFailureMessage } from "./tronFailure";

const rpc = (message: string) => ({ jsonrpc: "2.0", id: 1, error: { message } });

test.each([
  [new ApiError("BAD_REQUEST_ERROR"), "common:badRequestError"],
  [{ type: "NETWORK_ERROR" }, "common:networkError"],
  [
    new ApiError("JSON_RPC_ERROR", rpc("Insufficient spendable balance.")),
    "common:jsonRPCError.insufficientSpendableBalance",
  ],
  [{ type: "JSON_RPC_ERROR", data: rpc("toString") }, undefined],
  [{ type: "JSON_RPC_ERROR", data: { error: rpc("").error } }, undefined],
  [{ type: "JSON_RPC_ERROR", data: "text" }, undefined],
  [{ type: "UNAUTHORIZED_ERROR" }, undefined],
  [undefined, undefined],
])("the message key of error %j is %p", (failure, key) => {
  expect(getErrorTransKey(failure)).toBe(key);
});

test.each([
  [" out_of_energy ", "outOfEnergy"],
  ["Bandwith error", "bandwidthError"],
])("the Tron result %p has its own message", (result, name) => {
  const text = i18n.t(`otherAssets:transactionResult.tronFailure.${name}` as never);
  expect(getTronFailureMessage(result, i18n.t)).toBe(text);
});

test("a missing Tron result is shown as a failed transaction", () => {
  const warn = jest.spyOn(console, "warn").mockImplementation(() => undefined);
  expect(getTronFailureMessage(undefined, i18n.t)).toBe("Transaction Failed");
  expect(warn).toHaveBeenCalledWith("Unknown TRON contract result:", undefined);
});

test("a request is idle if it was never started, and failed if it has an error", () => {
  expect(getTaskExecutionState({ isIdle: true, isError: true, isSuccess: false })).toBe("IDLE");
  expect(getTaskExecutionState({ isError: true, isSuccess: true })).toBe("ERROR");
  expect(getTaskExecutionState({ isError: false, isSuccess: false })).toBe("PENDING");
});
