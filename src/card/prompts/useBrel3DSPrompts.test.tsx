/*
 * Exercises the prompt hook against mocked service calls, in the two situations where the outcome
 * isn't obvious: an answer whose response never arrived, and an expiry judged by a clock that
 * differs from the device's. The hook runs for real, including its polling and expiry checks.
 */
import { act, renderHook, waitFor } from "@testing-library/react";
import { HttpError } from "@/base/http/httpError";
import { recordServiceTime } from "@/base/http/serviceClock";
import * as calls from "../client/cardCalls";
import { brelCardBaseURL } from "../client/cardClient";
import { useBrel3DSPrompts } from "./useBrel3DSPrompts";

const in5Minutes = new Date(Date.now() + 300_000).toISOString();
const prompt = { auth_id: "7", prompt_type: "approve", expires_at: in5Minutes };
/**
 * Has no status, so the service may or may not have received the answer. The 409 below says that
 * the prompt is over.
 */
const noAnswer = new HttpError("ERR_NETWORK", "");
const refusal = new HttpError("ERR_BAD_STATUS", "", { status: 409, headers: {}, data: {} });

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test.each([
  ["counts if the purchase is no longer listed", { isListed: [false], presses: [true] }, undefined],
  ["counts if a second approval is rejected", { isListed: [], presses: [true, true] }, undefined],
  [
    "stays uncertain if the user then declines",
    { isListed: [], presses: [true, false] },
    /^Your earlier answer may have counted/,
  ],
])("an approval whose response was lost %s", async (_, { isListed, presses }, said) => {
  const list = jest.spyOn(calls, "brelList3DS").mockResolvedValueOnce([prompt]);
  // The first answer gets no response, and each later one gets the 409.
  const respond = jest.spyOn(calls, "brelRespond3DS").mockRejectedValue(refusal);
  respond.mockRejectedValueOnce(noAnswer);
  const { result, unmount } = renderHook(() => useBrel3DSPrompts(true));
  await waitFor(() => expect(result.current.current).toBeDefined());
  // The first poll has used up the initial list, so these lists answer the check that follows a
  // lost response.
  for (const is of isListed) list.mockResolvedValueOnce(is ? [prompt] : []);
  // Further checks fail, which the hook treats as still listed. The prompt therefore stays open
  // for a second press.
  list.mockRejectedValue(noAnswer);
  for (const approve of presses) {
    act(() => result.current.respond(approve));
    await waitFor(() => expect(result.current.pendingDecision).toBeUndefined());
  }
  // For approve and then decline, the stored answer is true but the new one is false, so the hook
  // can't tell which one counted.
  if (said) expect(result.current.error).toMatch(said);
  else expect(result.current.current).toBeUndefined();
  expect(respond).toHaveBeenCalledTimes(presses.length);
  unmount();
});

test("an expired prompt disappears, even if the service's clock turns out to be behind", async () => {
  jest.useFakeTimers();
  jest.spyOn(calls, "brelList3DS").mockResolvedValue([prompt]);
  const { result, unmount } = renderHook(() => useBrel3DSPrompts(true));
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
  await pass(0);
  const now = Date.now();
  recordServiceTime(brelCardBaseURL(), new Date(now - 5000).toUTCString(), now);
  // By the device's clock, the prompt expired 3 seconds ago. The service's clock is about 5
  // seconds behind, so about 2 seconds remain. The next step goes past that, and later polls must
  // not add the prompt again although the list still contains it.
  await pass(Date.parse(in5Minutes) - now + 3000);
  expect(result.current.current).toBeDefined();
  await pass(5000);
  expect(result.current.current).toBeUndefined();
  unmount();
});
