/*
 * Tests when a payment link opens its screen, when it's held back and what replaces it. A small
 * wallet mounts the hook around a real navigator with empty screens. Links come in as window
 * messages, and the outcome is read from the navigator's routes and the memo of the current one.
 */
import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, render, waitFor } from "@testing-library/react";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useSendProgressStore } from "@/chain/payment/confirm/useSendProgressStore";
import { navigationRef } from "@/ui/navigationRef";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import { usePaymentDeepLinks } from "./usePaymentDeepLinks";

const linkOf = (memo: string) => `norvane://send?to=kel1a&amount=1&memo=${memo}`;
/**
 * `origin` is declared below, which works because this first runs inside a test.
 */
const follow = (link: string) =>
  act(() => void window.dispatchEvent(new MessageEvent("message", { origin, data: link })));
const { origin } = location;

const Stack = createNativeStackNavigator<Record<string, object | undefined>>();
const Nothing = () => null;

/** The wallet, with `first` as its first screen. Without `first`, the splash still shows. */
function Wallet({ first }: { first?: string }) {
  // The hook runs before the early return, so links are heard while there are no screens yet.
  // `onReady` then opens the one that was held.
  const openHeld = usePaymentDeepLinks();
  if (!first) return null;
  return (
    <NavigationContainer ref={navigationRef} onReady={openHeld}>
      <Stack.Navigator initialRouteName={first}>
        {["setUpAccount", "home", "sendProgress", "paymentSent", "paymentSend"].map((name) => (
          <Stack.Screen key={name} name={name} component={Nothing} />
        ))}
      </Stack.Navigator>
    </NavigationContainer>
  );
}
const places = () => navigationRef.getRootState()?.routes.map(({ name }) => name as string);
const memoShown = () => (navigationRef.getCurrentRoute()?.params as { memo?: string })?.memo;

test("the newest link received during the splash opens, and a pending checkout order is dropped", async () => {
  // Planted so that the last line can show that opening a link clears it.
  useMiningPaymentStore.getState().setPendingRequest({} as MerchantPayRequest);
  const { rerender } = render(<Wallet />);
  follow(linkOf("1"));
  follow(linkOf("2"));
  rerender(<Wallet first="home" />);
  await waitFor(() => expect(places()).toEqual(["home", "paymentSend"]));
  expect(memoShown()).toBe("2");
  expect(useMiningPaymentStore.getState().pendingRequest).toBeNull();
});

test("a link waits for the first account, and an invalid link replaces the one before it", async () => {
  render(<Wallet first="setUpAccount" />);
  follow(linkOf("1"));
  // Without `home` among the routes the link is only held.
  expect(places()).toEqual(["setUpAccount"]);
  act(() => navigationRef.resetRoot({ routes: [{ name: "home" }] }));
  await waitFor(() => expect(places()).toEqual(["home", "paymentSend"]));
  act(() => navigationRef.resetRoot({ routes: [{ name: "setUpAccount" as never }] }));
  follow(linkOf("2"));
  // This link has no amount, so it can't be opened, but it still displaces the valid one before
  // it.
  follow("norvane://send?to=kel1a");
  act(() => navigationRef.resetRoot({ routes: [{ name: "home" }] }));
  // Held links open from a timer after a navigation change. Without this pause the check would
  // pass before a link had its chance to open.
  await act(() => new Promise((resolve) => setTimeout(resolve, 20)));
  expect(places()).toEqual(["home"]);
});

test("a link received during a payment opens over the payment's result", async () => {
  render(<Wallet first="home" />);
  act(() => navigationRef.navigate("sendProgress"));
  const { open, clear } = useSendProgressStore.getState();
  const status = TaskExecutionState.PENDING;
  // An open session holds links back even though `home` is there.
  open({ owner: "", stages: [], currentStep: 0, status } as never);
  follow(linkOf("1"));
  expect(places()).toEqual(["home", "sendProgress"]);
  // Clearing the session only schedules the opening, so the reset comes first and the link lands
  // on top of the result. Opened at once, it would be wiped out by the reset.
  act(() => {
    clear();
    navigationRef.resetRoot({ routes: [{ name: "home" }, { name: "paymentSent" as never }] });
  });
  await waitFor(() => expect(places()).toEqual(["home", "paymentSent", "paymentSend"]));
});
