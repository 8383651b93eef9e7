import {
  CommonActions,
  createNavigationContainerRef,
  NavigationContainer,
} from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, render } from "@testing-library/react";
import { useEffect } from "react";
import { usePaymentFlowGuard } from "./usePaymentFlowGuard";

const Cover = () => null;

test("a payment step ends when the next one starts or the user leaves, but not when the progress page covers its screen", () => {
  const Stack = createNativeStackNavigator<Record<string, undefined>>();
  const way = createNavigationContainerRef<Record<string, undefined>>();
  let guard: ReturnType<typeof usePaymentFlowGuard> | undefined;
  function Payment() {
    const own = usePaymentFlowGuard();
    useEffect(() => {
      guard = own;
    });
    return null;
  }
  const { unmount } = render(
    <NavigationContainer ref={way}>
      <Stack.Navigator>
        <Stack.Screen name="payment" component={Payment} />
        <Stack.Screen name="sendProgress" component={Cover} />
        <Stack.Screen name="other" component={Cover} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  const open = (name: string) => act(() => way.dispatch(CommonActions.navigate(name)));
  const back = () => act(() => way.goBack());
  const begin = () => guard!.beginOperation();

  const first = begin();
  expect(first()).toBe(true);
  const second = begin();
  expect([first(), second()]).toEqual([false, true]);

  open("other");
  expect(second()).toBe(false);
  expect(begin()()).toBe(false);
  back();
  expect(second()).toBe(false);

  const third = begin();
  guard!.continueOnRoute("sendProgress");
  open("sendProgress");
  expect(third()).toBe(true);
  open("other");
  expect(third()).toBe(false);
  back();
  back();
  expect(third()).toBe(false);

  const last = begin();
  expect(last()).toBe(true);
  unmount();
  expect(last()).toBe(false);
  expect(guard!.isMounted()).toBe(false);
});
