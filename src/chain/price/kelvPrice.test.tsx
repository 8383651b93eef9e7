import { act, renderHook, waitFor } from "@testing-library/react";
import { queryClient } from "@/base/query/queryClient";
import { QueryProvider } from "@/base/query/QueryProvider";
import { localNetwork } from "../../../tools/test/localNetwork";
import { useGetUnitKelvPrice } from "./kelvPriceQueries";

const net = localNetwork();
const render = (isInView = true) =>
  renderHook(() => useGetUnitKelvPrice(isInView), { wrapper: QueryProvider }).result;
const asked = () => ["mexc", "gecko"].map((path) => net.calls({ path }).length);

beforeEach(() => queryClient.clear());

test("the exchange's price is used, and the second service isn't called", async () => {
  net.prices.change({ KELV: "0.20" });
  const price = render();
  await waitFor(() => expect(price.current).toBe("0.2"));
  expect(asked()).toEqual([1, 0]);
});

test.each([
  ["is unavailable", { status: 503 }],
  ["returns another pair", { body: { symbol: "KELVBTC", price: "0.1" } }],
  ["returns a price of zero", { body: { symbol: "KELVUSDT", price: "0" } }],
])("the second service's price is used while the exchange %s", async (_, fault) => {
  net.next({ path: "mexc", ...fault });
  const price = render();
  await waitFor(() => expect(price.current).toBe("0.125"));

  net.prices.change({ KELV: "0.3" });
  await act(() => queryClient.refetchQueries({ queryKey: ["KELV_PRICE_MEXC"] }));
  await waitFor(() => expect(price.current).toBe("0.3"));
  await act(() => queryClient.refetchQueries({ type: "active" }));
  expect(asked()).toEqual([3, 1]);
});

test("a hidden screen requests no prices, and there's no price if both services fail", async () => {
  expect(render(false).current).toBeUndefined();
  expect(asked()).toEqual([0, 0]);
  net.next({ path: "/api/v3/", status: 500, times: 2 });
  const price = render();
  await waitFor(() => expect(asked()).toEqual([1, 1]));
  expect(price.current).toBeUndefined();
});
