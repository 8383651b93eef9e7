import { NavigationContext, NavigationRouteContext } from "@react-navigation/native";
import { onlineManager } from "@tanstack/react-query";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { queryClient } from "@/base/query/queryClient";
import { QueryProvider } from "@/base/query/QueryProvider";
import { LayerHost } from "@/ui/layer/LayerHost";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { press } from "../../../../tools/test/paymentScreens";
import { useSendProgressStore } from "../../payment/confirm/useSendProgressStore";
import { NVTSendSummary } from "./NVTSendSummary";

const net = localNetwork();

beforeEach(() => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
});
afterEach(() => jest.restoreAllMocks());
const identifier = DOLV_IDENTIFIERS.main;

/** Opens the summary of a payment of 4 tokens, from an account with 50 of them and no KELV. */
async function openSummary() {
  net.mainChain.change({ welcomeCoins: false });
  const payer = await createTestAccount();
  net.mainChain.pay({ to: payer.shortAddress, asset: "DOLV", amount: "5000" });
  net.mainChain.mine({ blocks: 3 });
  makeCurrent(payer);
  const offer = { identifier, isGaslessTriggerVisible: true, fixedFee: 10 };
  useServerConfigStore.getState().setServerConfig({ isNVTEnabled: true, nvtConfig: [offer] });

  const params = {
    identifier,
    symbol: "TOVI",
    unitScale: 100,
    amountDisplay: "4",
    amountSubUnit: "400",
    recipient: payer.shortAddress,
    chooseFee: true,
  };
  const navigation = {
    navigate: jest.fn(),
    dispatch: jest.fn(),
    isFocused: () => true,
    addListener: () => () => undefined,
  };
  const route = { key: "summary", name: "nvtSendSummary", params };
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContext value={navigation as never}>
          <NavigationRouteContext value={route}>
            <LayerHost>
              <NVTSendSummary />
            </LayerHost>
          </NavigationRouteContext>
        </NavigationContext>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  await screen.findByText("0.1 TOVI");
  return payer;
}
const made = () => net.calls({ method: "kelvsnp_txMakeNVTTransfer" });

test("the user pays the fee that the summary showed, even if their balance changes before they confirm", async () => {
  const payer = await openSummary();
  await press("Continue");
  net.mainChain.pay({ to: payer.shortAddress, amount: "1000000000" });
  net.mainChain.mine({ blocks: 3 });
  await act(() => queryClient.refetchQueries());
  await press("Confirm");
  await waitFor(() => expect(net.calls({ method: "kelvsnp_txSend" })[0]?.status).toBe(200));
  expect(made()[0]!.body).toMatchObject({ params: { gasless: true } });
});

test("a payment stops if the user can't pay the fee in KELV, or if their balance can't be checked", async () => {
  await openSummary();
  fireEvent.click(screen.getByRole("switch"));
  const isOff = () =>
    screen.getByRole("button", { name: "Continue" }).getAttribute("aria-disabled");
  await screen.findByText(/Please deposit KELV/);
  expect(isOff()).toBe("true");
  fireEvent.click(screen.getByRole("switch"));
  await waitFor(() => expect(isOff()).not.toBe("true"));
  net.next({ method: "kelvsnp_nvtView", rpcError: { code: -32000, message: "busy" }, times: 9 });
  await press("Continue");
  await press("Confirm");
  await screen.findByRole("button", { name: "Retry" });
  expect(made()).toHaveLength(0);
});

test("a payment confirmed while offline isn't made once the connection is back", async () => {
  await openSummary();
  await press("Continue");
  act(() => onlineManager.setOnline(false));
  await press("Confirm");
  await screen.findByRole("button", { name: "Retry" });
  act(() => onlineManager.setOnline(true));
  await act(() => queryClient.refetchQueries());
  expect(made()).toHaveLength(0);
});

test("a retried payment shows as pending while the balances are checked again", async () => {
  await openSummary();
  net.mainChain.change({ sponsorFunds: "0" });
  const shown = () => useSendProgressStore.getState().session;
  await press("Continue");
  await press("Confirm");
  await waitFor(() => expect(shown()?.status).toBe("ERROR"));
  net.mainChain.change({ sponsorFunds: "1000000000" });
  net.next({ method: "kelvsnp_nvtView", delay: 500 });
  await act(async () => shown()?.onRetry?.());
  expect([shown()?.status, made().length]).toEqual(["PENDING", 1]);
  await waitFor(() => expect(shown()?.status).toBe("SUCCESS"));
});
