import { NavigationContext } from "@react-navigation/native";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { LayerHost } from "@/ui/layer/LayerHost";
import { PaymentSummaryPage } from "./PaymentSummaryPage";

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

test("a hasty second press of Continue leaves no question open over a payment that has begun", async () => {
  const pay = jest.fn();
  render(
    <SafeAreaProvider>
      <NavigationContext value={{ goBack: jest.fn() } as never}>
        <LayerHost>
          <PaymentSummaryPage canContinue onPay={pay} lastWord={null}>
            {null}
          </PaymentSummaryPage>
        </LayerHost>
      </NavigationContext>
    </SafeAreaProvider>,
  );
  const goOn = () => act(async () => press("Continue"));
  await goOn();
  press("Confirm");
  await goOn();
  expect(screen.getByRole("dialog")).toBeTruthy();
  act(() => jest.advanceTimersByTime(1000));
  expect(screen.queryByRole("dialog")).toBeNull();
  expect(pay).toHaveBeenCalledTimes(1);
});
