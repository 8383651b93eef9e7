import { NavigationContext } from "@react-navigation/native";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import { NVTSendModal } from "./NVTSendModal";

const order: MerchantPayRequest = {
  source: "webview",
  orderId: "M-1",
  to: "kel1shop",
  tokenName: "tovi",
  amount: "4",
  expiredTime: "",
  returnUrl: "https://shop.example/",
  merchantOrigin: "https://shop.example",
  networkMode: "MAIN_NET",
};

test("an order from the miner shop can't be edited, and confirming it opens its review", async () => {
  useMiningPaymentStore.getState().setPendingRequest(order);
  const [navigate, onClose, onLeaveOrder] = [jest.fn(), jest.fn(), jest.fn()];
  render(
    <SafeAreaProvider>
      <NavigationContext value={{ navigate } as never}>
        <LayerHost>
          <NVTSendModal
            visible
            onClose={onClose}
            onLeaveOrder={onLeaveOrder}
            nvtItem={{ identifier: "aa", symbol: "TOVI" }}
          />
        </LayerHost>
      </NavigationContext>
    </SafeAreaProvider>,
  );
  const field = (name: string) => screen.getByRole<HTMLInputElement>("textbox", { name });
  expect(screen.getByText("Buy Mining Machine")).toBeTruthy();
  expect(
    [field("Amount (TOVI)"), field("Recipient")].map((one) => [one.value, one.readOnly]),
  ).toEqual([
    ["4", true],
    ["kel1shop", true],
  ]);
  const press = (name: string) =>
    act(async () => fireEvent.click(screen.getByRole("button", { name })));
  await press("Confirm");
  expect(onLeaveOrder).not.toHaveBeenCalled();
  const way = { to: "kel1shop", amount: "4", memo: "M-1", tokenName: "TOVI", identifier: "aa" };
  expect(navigate).toHaveBeenCalledWith("paymentSend", { ...way, merchantPayment: order });
  await press("Cancel");
  expect(onLeaveOrder).toHaveBeenCalledTimes(1);
});
