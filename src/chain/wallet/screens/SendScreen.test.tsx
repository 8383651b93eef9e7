import { NavigationContext, NavigationRouteContext } from "@react-navigation/native";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QueryProvider } from "@/base/query/QueryProvider";
import { LayerHost } from "@/ui/layer/LayerHost";
import { makeCurrent, openAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { SendScreen } from "./SendScreen";

localNetwork();

test("a form keeps its token and what is typed while the configuration can't be had", async () => {
  makeCurrent(await openAccount());
  useServerConfigStore.getState().setServerConfig({ isNVTEnabled: true });
  const params = { assetId: DOLV_IDENTIFIERS.main };
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContext value={{ setOptions: () => undefined } as never}>
          <NavigationRouteContext value={{ key: "send", name: "send", params }}>
            <LayerHost>
              <SendScreen />
            </LayerHost>
          </NavigationRouteContext>
        </NavigationContext>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  const amount = await screen.findByLabelText("Amount of TOVI");
  fireEvent.change(amount, { target: { value: "5" } });
  act(() => useServerConfigStore.setState({ serverConfig: null, status: "error" }));
  expect(screen.getByLabelText<HTMLInputElement>("Amount of TOVI").value).toBe("5");
});
