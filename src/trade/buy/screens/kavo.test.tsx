import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { Text } from "react-native";
import { systemAlert } from "@/platform/systemAlert";
import { queryClient } from "@/base/query/queryClient";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { openScreens } from "../../../../tools/test/openScreens";
import { Kavo } from "./Kavo";
import { KavoConfirmation } from "./KavoConfirmation";

const net = localNetwork();

test("the typed amount is still there after the service was unavailable for a while", async () => {
  await loadMainNetConfig();
  makeCurrent(await createTestAccount());
  openScreens({ kavo: Kavo });
  const pay = () => screen.getByRole<HTMLInputElement>("textbox", { name: "Estimated Pay" });
  await screen.findByText("Estimated Pay");
  fireEvent.change(pay(), { target: { value: "250" } });
  net.next({ path: "/purchase-options", status: 503, times: 2 });
  await act(async () => void queryClient.invalidateQueries());
  await screen.findByText(/^Loading product information/, undefined, { timeout: 5000 });
  await act(async () => void queryClient.invalidateQueries());
  await waitFor(() => expect(screen.queryByText(/^Loading product information/)).toBeNull());
  expect(pay().value).toBe("250");
});

test("if its asset is no longer sold, the summary shows an alert and closes", async () => {
  const show = jest.spyOn(systemAlert, "show").mockReturnValue();
  await loadMainNetConfig();
  makeCurrent(await createTestAccount());
  const params = {
    assetId: "KELV",
    payCategory: "USD",
    payAmount: "10",
    receiveAmount: "80",
    currencyCode: "AS1",
    recipient: "kel1",
    validityInSeconds: 900,
    selectedSource: "qr",
    selectedCurrencyId: "usdt-tron",
  };
  const routes = [{ name: "home" }, { name: "kavoConfirmation", params }];
  openScreens({ home: () => <Text>At home</Text>, kavoConfirmation: KavoConfirmation }, routes);
  await screen.findByText("Receiving address");
  const nothing = { assets: [], paymentCurrencies: [] };
  net.next({ path: "/purchase-options", status: 200, body: nothing });
  await act(async () => void queryClient.invalidateQueries());
  await waitFor(() => expect(show).toHaveBeenCalledTimes(1));
  await waitFor(() => expect(screen.queryByText("Receiving address")).toBeNull());
});
