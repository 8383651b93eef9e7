import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { createEVMPublicClient } from "../../endpoints/evmClients";
import { classifyEvmError, evmErrorLogDetail } from "./evmErrors";

const net = localNetwork();
beforeEach(loadMainNetConfig);

test.each([
  ["User REJECTED the request", "rejected"],
  ["code 4001", "rejected"],
  ["block 140015", "unknown"],
  ["insufficient funds for gas; nonce too low", "insufficientFunds"],
  ["nonce has already been used", "nonceTooLow"],
  ["already known", "pendingDuplicate"],
  ["gas required exceeds allowance (0)", "gasTooLow"],
  ["execution reverted: no", "executionReverted"],
  ["Answered with status 429", "network"],
  ["", "unknown"],
])("%p is classified as %s", (message, kind) => {
  expect(classifyEvmError(new Error(message))).toBe(kind);
  expect(classifyEvmError(message)).toBe(kind);
});

test("an error can be recognized by its code alone", () => {
  const error = Object.assign(new Error("?"), { code: "ERR_NETWORK" });
  expect(classifyEvmError(error)).toBe("network");
});

test.each([
  [{ drop: true }, "network", "An unknown RPC error occurred. | Network Error"],
  [
    { rpcError: { code: -32_000, message: "insufficient funds for transfer" } },
    "insufficientFunds",
    expect.stringContaining("insufficient funds"),
  ],
])("with the fault %j, the client's error is classified as %s", async (fault, kind, detail) => {
  net.next({ method: "eth_gasPrice", ...fault });
  const failure = await createEVMPublicClient("MAIN_NET", "ethereum")
    .getGasPrice()
    .catch((error: unknown) => error);
  expect(classifyEvmError(failure)).toBe(kind);
  expect(evmErrorLogDetail(failure)).toEqual(detail);
});
