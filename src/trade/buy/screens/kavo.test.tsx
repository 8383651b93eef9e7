import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { Text } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { systemAlert } from "@/platform/systemAlert";
import { queryClient } from "@/base/query/queryClient";
import { QueryProvider } from "@/base/query/QueryProvider";
import { LayerHost } from "@/ui/layer/LayerHost";
import { makeCurrent, openAccount } from "../../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { Kavo } from "./Kavo";
import { KavoConfirmation } from "./KavoConfirmation";

const net = localNetwork();
const Stack = createNativeStackNavigator();

test("what was typed is still there when the service answers again", async () => {
  await loadMainNetConfig();
  makeCurrent(await openAccount());
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContainer>
          <LayerHost>
            <Stack.Navigator>
              <Stack.Screen name="kavo" component={Kavo} />
            </Stack.Navigator>
          </LayerHost>
        </NavigationContainer>
      </QueryProvider>
    </SafeAreaProvider>,
  );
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

test("a summary whose asset is withdrawn leads back, and says why", async () => {
  const show = jest.spyOn(systemAlert, "show").mockReturnValue();
  await loadMainNetConfig();
  makeCurrent(await openAccount());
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
  const state = { index: 1, routes: [{ name: "home" }, { name: "kavoConfirmation", params }] };
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContainer initialState={state}>
          <LayerHost>
            <Stack.Navigator>
              <Stack.Screen name="home">{() => <Text>At home</Text>}</Stack.Screen>
              <Stack.Screen name="kavoConfirmation" component={KavoConfirmation} />
            </Stack.Navigator>
          </LayerHost>
        </NavigationContainer>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  await screen.findByText("Receiving address");
  const nothing = { assets: [], paymentCurrencies: [] };
  net.next({ path: "/purchase-options", status: 200, body: nothing });
  await act(async () => void queryClient.invalidateQueries());
  await waitFor(() => expect(show).toHaveBeenCalledTimes(1));
  await waitFor(() => expect(screen.queryByText("Receiving address")).toBeNull());
});
