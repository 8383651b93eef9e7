import { act, renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { currentAccount } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { getFailureReasonKey } from "./confirm/failureReason";
import { withOutputsReserved } from "./outputs/useNvtTransferFlightStore";
import { useMakeSignSendSequence } from "./useMakeSignSendSequence";

const net = localNetwork();

async function confirmScreen(more: { spendKeyRootSeed?: string } = {}) {
  const payer = { ...(await createTestAccount()), ...more };
  makeCurrent(payer);
  const heard = { onSuccess: jest.fn(), onError: jest.fn() };
  const screen = renderHook(() => useMakeSignSendSequence(heard), { wrapper: QueryProvider });
  const params = {
    fee: "200000",
    recipients: [{ amount: "7", recipient: payer.shortAddress }],
  };
  return { ...screen, ...heard, pay: () => act(() => screen.result.current.trigger(params)) };
}
const sent = () => net.calls({ method: "kelvsnp_txSend" });

test("after a lost response, the screen knows that the outcome is unknown, and a retry sends the same transaction", async () => {
  const consoleSpies = jest.spyOn(console, "error").mockImplementation(() => undefined);
  const { result, pay, onError, onSuccess } = await confirmScreen();
  net.next({ method: "kelvsnp_txSend", drop: true });
  pay();
  pay();
  await waitFor(() => expect(result.current.apiState).toBe("ERROR"));
  expect(result.current).toMatchObject({ currentStep: 2, isOutcomeUnknown: true });
  expect(onError.mock.calls).toEqual([[expect.objectContaining({ code: "ERR_NETWORK" }), true]]);

  pay();
  await waitFor(() => expect(result.current.apiState).toBe("SUCCESS"));
  const [first, second] = sent();
  expect(second!.body).toEqual(first!.body);
  expect(sent()).toHaveLength(2);
  expect(onSuccess).toHaveBeenCalledTimes(1);
  act(() => result.current.reset());
  expect(result.current).toMatchObject({ apiState: "IDLE", currentStep: 0, data: undefined });
  consoleSpies.mockRestore();
});

test("a retry starts at the first step, even while it waits for a merge", async () => {
  const consoleSpies = jest.spyOn(console, "error").mockImplementation(() => undefined);
  const { result, pay } = await confirmScreen();
  net.next({ method: "kelvsnp_txSign", status: 503 });
  pay();
  await waitFor(() => expect(result.current).toMatchObject({ apiState: "ERROR", currentStep: 1 }));
  let endMerge = () => {};
  const merge = withOutputsReserved(
    { owner: currentAccount()?.shortAddress },
    () => new Promise<void>((resolve) => (endMerge = resolve)),
  );
  pay();
  await waitFor(() => expect(result.current.apiState).toBe("PENDING"));
  expect(result.current.currentStep).toBe(0);
  endMerge();
  await merge;
  await waitFor(() => expect(result.current.apiState).toBe("SUCCESS"));
  consoleSpies.mockRestore();
});

test("a payment continues after its screen has closed, and its success is still reported", async () => {
  const { pay, unmount, onSuccess } = await confirmScreen();
  pay();
  unmount();
  await waitFor(() => expect(onSuccess).toHaveBeenCalledTimes(1));
  expect(sent()).toHaveLength(1);
});

test("a payment fails with an explanation if the device has lost the account's keys", async () => {
  const consoleSpies = jest.spyOn(console, "error").mockImplementation(() => undefined);
  const { result, pay } = await confirmScreen({ spendKeyRootSeed: undefined });
  pay();
  await waitFor(() => expect(result.current.apiState).toBe("ERROR"));
  expect(getFailureReasonKey(result.current.error)).toBe("wallet:secureVault.missingMessage");
  consoleSpies.mockRestore();
});
