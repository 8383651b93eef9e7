import { QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import { queryClient } from "@/base/query/queryClient";
import * as calls from "../client/cardCalls";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { useTevauCheck } from "./useTevauCheck";

afterEach(() => jest.restoreAllMocks());

function openCheck() {
  const session = { email: "a@b.c", baseUrl: "", accessToken: "a", refreshToken: "r" };
  useBrelCardStore.getState().setSession(session);
  return renderHook(() => useTevauCheck({ isFocused: true, restsWhenCovered: false }), {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
    ),
  });
}

test("documents that are rejected a second time don't stay in review", async () => {
  let status = "rejected";
  jest
    .spyOn(calls, "brelGetCardholder")
    .mockImplementation(async () => ({ exists: true, cardholder: { kyc_status: status } }));
  jest.spyOn(calls, "brelCheckKyc").mockRejectedValue(new Error("no answer"));
  const { result } = openCheck();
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

test("if the browser blocks the scan page, the next press reuses the link unless it has expired", async () => {
  jest.spyOn(calls, "brelGetCardholder").mockResolvedValue({ exists: true });
  const soon = new Date(Date.now() + 60_000).toISOString();
  const link = { verification_url: "https://scan.test", expires_at: soon };
  const ask = jest.spyOn(calls, "brelKycLivenessUrl").mockResolvedValue(link);
  jest.spyOn(window, "open").mockReturnValue(null);
  const { result } = openCheck();
  const press = async () => {
    act(() => result.current.scan());
    await waitFor(() => expect(result.current.busy).toBeUndefined());
  };
  await press();
  expect(result.current).toMatchObject({ isPageReady: true, linkError: undefined });

  // If the browser blocks this press as well, the user sees an error and isn't just asked to press again.
  await press();
  expect(ask).toHaveBeenCalledTimes(1);
  expect(result.current.isPageReady).toBe(false);
  expect(result.current.linkError).toMatch(/blocked/);

  await press();
  expect(result.current).toMatchObject({ isPageReady: true, linkError: undefined });
  const later = Date.now() + 61_000;
  jest.spyOn(Date, "now").mockReturnValue(later);
  ask.mockResolvedValue({ ...link, expires_at: new Date(later + 60_000).toISOString() });
  await press();
  expect(ask).toHaveBeenCalledTimes(3);
  expect(result.current.isPageReady).toBe(true);
});
