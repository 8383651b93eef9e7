import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { refreshTokens } from "@/chain/tokens/tokenQueries";
import { deriveWallets } from "@/otherassets/derived/deriveWallets";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, openAccount } from "../../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { Trade } from "../../screens/Trade";

const net = localNetwork();
const UNAVAILABLE = /^Tovi payment is unavailable/;
const Stack = createNativeStackNavigator();

test("an amount stays one of the currency for which it was typed", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  await loadMainNetConfig();
  const account = await openAccount();
  makeCurrent(account);
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContainer>
          <LayerHost>
            <Stack.Navigator>
              <Stack.Screen
                name="trade"
                component={Trade}
                initialParams={{ initialAssetId: "KELV" }}
              />
            </Stack.Navigator>
          </LayerHost>
        </NavigationContainer>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  const paidIn = () => screen.getByRole("button", { name: /^Pay with/ }).textContent;
  await waitFor(() => expect(paidIn()).toBe("TOVI"));
  const amount = screen.getByRole("textbox", { name: "You pay" });
  fireEvent.change(amount, { target: { value: "25" } });

  // The wallets on other chains are ready a moment later, and stand first in the list.
  const { networks } = await deriveWallets(account.mnemonic.join(" "), "MAIN_NET");
  const wallets = { type: 0, networkMode: "MAIN_NET", networks } as const;
  act(() => useOtherAssetsStore.getState().upsertAccount("Ada", wallets));
  expect(paidIn()).toBe("TOVI");

  // Nor does a bad connection turn it into one of other money.
  await waitFor(() => expect(screen.queryByText(UNAVAILABLE)).toBeNull());
  net.next({ method: "kelvsnp_nvtView", status: 503, times: 100 });
  act(() => refreshTokens());
  await screen.findByText(UNAVAILABLE, undefined, { timeout: 4000 });
  expect(paidIn()).toBe("TOVI");
});
