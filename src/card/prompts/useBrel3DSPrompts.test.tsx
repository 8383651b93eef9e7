import { act, renderHook, waitFor } from "@testing-library/react";
import { HttpError } from "@/base/http/httpError";
import * as calls from "../client/cardCalls";
import { useBrel3DSPrompts } from "./useBrel3DSPrompts";

const in5Minutes = new Date(Date.now() + 300_000).toISOString();
const prompt = { auth_id: "7", prompt_type: "approve", expires_at: in5Minutes };
const noAnswer = new HttpError("ERR_NETWORK", "");
const refusal = new HttpError("ERR_BAD_STATUS", "", { status: 409, headers: {}, data: {} });

afterEach(() => jest.restoreAllMocks());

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
  const respond = jest.spyOn(calls, "brelRespond3DS").mockRejectedValue(refusal);
  respond.mockRejectedValueOnce(noAnswer);
  const { result, unmount } = renderHook(() => useBrel3DSPrompts(true));
  await waitFor(() => expect(result.current.current).toBeDefined());
  for (const is of isListed) list.mockResolvedValueOnce(is ? [prompt] : []);
  list.mockRejectedValue(noAnswer);
  for (const approve of presses) {
    act(() => result.current.respond(approve));
    await waitFor(() => expect(result.current.pendingDecision).toBeUndefined());
  }
  if (said) expect(result.current.error).toMatch(said);
  else expect(result.current.current).toBeUndefined();
  expect(respond).toHaveBeenCalledTimes(presses.length);
  unmount();
});
