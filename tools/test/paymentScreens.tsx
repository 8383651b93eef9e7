import { NavigationContainer, useNavigation } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { paymentRoutes } from "@/chain/payment/screens/routes";
import { tokenRoutes } from "@/chain/tokens/screens/routes";
import { sendRoutes } from "@/chain/wallet/screens/sendRoutes";
import { paymentReviewRoutes } from "@/payments/screens/routes";
import { Button } from "@/ui/buttons/Button";
import { ConfirmModalProvider } from "@/ui/confirm/ConfirmModalProvider";
import { LayerHost } from "@/ui/layer/LayerHost";

const Stack = createNativeStackNavigator<Record<string, object | undefined>>();
const screens = { ...paymentReviewRoutes, ...sendRoutes, ...tokenRoutes, ...paymentRoutes };

/** Renders the screens of a payment on top of a home screen, whose "Pay" button opens one of them. */
export function openPaymentScreens(getRoute: () => { name: string; params: object }) {
  function Home() {
    const navigation = useNavigation<{ navigate: (name: string, params: object) => void }>();
    const pay = () => {
      const { name, params } = getRoute();
      navigation.navigate(name, params);
    };
    return <Button onPress={pay}>Pay</Button>;
  }
  return render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContainer>
          <LayerHost>
            <ConfirmModalProvider>
              <Stack.Navigator>
                <Stack.Screen name="home" component={Home} />
                {Object.entries(screens).map(([key, { component }]) => (
                  <Stack.Screen key={key} name={key} component={component} />
                ))}
              </Stack.Navigator>
            </ConfirmModalProvider>
          </LayerHost>
        </NavigationContainer>
      </QueryProvider>
    </SafeAreaProvider>,
  );
}

/** Presses the button once it's enabled. */
export const press = async (name: string) => {
  const button = await screen.findByRole("button", { name });
  await waitFor(() => expect(button.getAttribute("aria-disabled")).not.toBe("true"));
  await act(async () => fireEvent.click(button));
};
