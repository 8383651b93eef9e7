/*
 * Checks that a screen can be left after its opening transition, whether its code arrives before
 * or after that transition ends. A real native stack is rendered, but the test itself resolves the
 * code and emits `transitionEnd`, so it controls the order of the two.
 */
import { createNavigationContainerRef, NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, render, screen } from "@testing-library/react";
import type { ReactElement } from "react";
import { Text } from "react-native";
import { trackAppearance } from "./appearedScreens";
import { lazyScreen } from "./lazyScreen";
import type { ScreenTransitions } from "./screenTransitions.types";

// Browsers report no transitions, so this tests the version for phones.
const { useSwipeAfterAppear } = jest.requireActual<ScreenTransitions>("./screenTransitions.ts");

type Screens = Record<"home" | "order", undefined>;
type Emitter = {
  emit: (event: { type: "transitionEnd"; target?: string; data: { closing: boolean } }) => unknown;
};

function Order() {
  useSwipeAfterAppear();
  return <Text>An order</Text>;
}

test.each(["before", "after"])(
  "a screen whose code loads %s its opening transition can be left once it has appeared",
  async (when) => {
    const Stack = createNativeStackNavigator<Screens>();
    const ref = createNavigationContainerRef<Screens>();
    // Holds the promise's `resolve`, set once `LateOrder` starts loading. Calling it delivers the
    // screen's code.
    let code: ((part: () => ReactElement) => void) | undefined;
    const LateOrder = lazyScreen(() => new Promise<() => ReactElement>((got) => (code = got)));
    let stack: Emitter | undefined;
    render(
      <NavigationContainer ref={ref}>
        <Stack.Navigator
          screenListeners={trackAppearance}
          layout={({ navigation, children }) => {
            // Captures the stack's navigation object, cast because its public type doesn't offer
            // `emit` for this event.
            stack = navigation as Emitter;
            return <>{children}</>;
          }}
        >
          <Stack.Screen name="home">{() => <Text>Home</Text>}</Stack.Screen>
          <Stack.Screen name="order" component={LateOrder} />
        </Stack.Navigator>
      </NavigationContainer>,
    );
    act(() => ref.navigate("order"));
    const appear = () => {
      // Without the route's key as the target, the event would reach the listeners of the home
      // screen too.
      const target = ref.getCurrentRoute()?.key;
      act(() => void stack?.emit({ type: "transitionEnd", target, data: { closing: false } }));
    };
    const load = async () => {
      await act(async () => code?.(Order));
      await screen.findByText("An order");
    };
    if (when === "before") {
      await load();
      // `Order` is mounted but hasn't appeared, so its `beforeRemove` listener stops this
      // `GO_BACK`.
      act(() => ref.goBack());
      expect(ref.getCurrentRoute()?.name).toBe("order");
      appear();
    } else {
      // `Order` isn't mounted yet and can't hear this event. Only `trackAppearance` on the stack
      // notes it, and `Order` must pick it up from there when it mounts.
      appear();
      await load();
    }
    act(() => ref.goBack());
    expect(ref.getCurrentRoute()?.name).toBe("home");
  },
);
