import { QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import { queryClient } from "@/base/query/queryClient";
import * as calls from "../client/cardCalls";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { useTevauCheck } from "./useTevauCheck";

test("papers that are refused a second time don't stay in review", async () => {
  const session = { email: "a@b.c", baseUrl: "", accessToken: "a", refreshToken: "r" };
  useBrelCardStore.getState().setSession(session);
  let status = "rejected";
  jest
    .spyOn(calls, "brelGetCardholder")
    .mockImplementation(async () => ({ exists: true, cardholder: { kyc_status: status } }));
  jest.spyOn(calls, "brelCheckKyc").mockRejectedValue(new Error("no answer"));
  const { result } = renderHook(() => useTevauCheck({ isFocused: true, restsWhenCovered: false }), {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
    ),
  });
  const seen = (expected: string) => waitFor(() => expect(result.current.status).toBe(expected));
  const report = async (next: string) => {
    status = next;
    await act(() => result.current.cardholder.refetch());
    await seen(next);
  };
  await seen("rejected");
  act(() => result.current.hold({ kyc_status: "pending" }));
  await seen("pending");
  await report("submitting");
  await report("rejected");
});
