import { renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { useDepositFee } from "./useDepositFee";

localNetwork();

test("after a failure, the fee counts as loading again the next time it's needed", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  await loadMainNetConfig();
  const [from, contract] = ["a1", "b2"].map((pair) => `0x${pair.repeat(20)}`);
  const deposit = { networkMode: "MAIN_NET", chain: "ethereum", token: "usdt", to: from } as const;
  const states: string[] = [];
  const { rerender } = renderHook(
    (isActive: boolean) => {
      const { fee, isLoading } = useDepositFee(
        { ...deposit, from, contract, amount: 1n },
        { isActive },
      );
      const state = fee !== undefined ? "known" : isLoading ? "awaited" : "unknown";
      if (states.at(-1) !== state) states.push(state);
    },
    { wrapper: QueryProvider, initialProps: true },
  );
  const network = jest.spyOn(globalThis, "fetch").mockRejectedValue(new TypeError("lost"));
  await waitFor(() => expect(states).toEqual(["awaited", "unknown"]), { timeout: 20_000 });
  rerender(false);
  network.mockRestore();
  rerender(true);
  await waitFor(() => expect(states.at(-1)).toBe("known"), { timeout: 10_000 });
  expect(states).toEqual(["awaited", "unknown", "awaited", "known"]);
}, 40_000);
