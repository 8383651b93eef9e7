import { NavigationContext, NavigationRouteContext } from "@react-navigation/native";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QueryProvider } from "@/base/query/QueryProvider";
import { LayerHost } from "@/ui/layer/LayerHost";
import { makeCurrent, openAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { SendScreen } from "./SendScreen";

const net = localNetwork();

async function open(assetId: string) {
  makeCurrent(await openAccount());
  useServerConfigStore.getState().setServerConfig({ isNVTEnabled: true });
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContext value={{ setOptions: () => undefined } as never}>
          <NavigationRouteContext value={{ key: "send", name: "send", params: { assetId } }}>
            <LayerHost>
              <SendScreen />
            </LayerHost>
          </NavigationRouteContext>
        </NavigationContext>
      </QueryProvider>
    </SafeAreaProvider>,
  );
}

test("no form of another coin opens for a token that the node doesn't know", async () => {
  await open("ab".repeat(32));
  const answers = () => net.calls({ method: "kelvsnp_nvtView" }).filter(({ status }) => status);
  await waitFor(() => expect(answers()).not.toEqual([]));
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  expect(screen.getByRole("progressbar")).toBeTruthy();
  expect(screen.queryByRole("textbox")).toBeNull();
});

test("a form keeps its token and what is typed while the configuration can't be had", async () => {
  await open(DOLV_IDENTIFIERS.main);
  const amount = await screen.findByLabelText("Amount of TOVI");
  fireEvent.change(amount, { target: { value: "5" } });
  act(() => useServerConfigStore.setState({ serverConfig: null, status: "error" }));
  expect(screen.getByLabelText<HTMLInputElement>("Amount of TOVI").value).toBe("5");
});
