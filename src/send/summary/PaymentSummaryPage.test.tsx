/*
 * Drives the summary page from "Continue" through the confirmation and passcode sheets to the
 * payment. The tests press buttons by their accessible names and then move a fake clock, because
 * the sheets close and the payment starts only after some time. They check that a confirmed
 * payment runs once, and that "Continue" is busy exactly while a verification is under way. The
 * passcode tests prepare the shared stores before they render the page.
 */
import { NavigationContext } from "@react-navigation/native";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { biometrics } from "@/platform/biometrics";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { LayerHost } from "@/ui/layer/LayerHost";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { PaymentSummaryPage } from "./PaymentSummaryPage";

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

const NAVIGATION = { goBack: jest.fn(), isFocused: () => true, addListener: () => () => undefined };

function openSummary() {
  const pay = jest.fn();
  render(
    <SafeAreaProvider>
      <NavigationContext value={NAVIGATION as never}>
        <LayerHost>
          <PaymentSummaryPage canContinue onPay={pay} confirmation={null}>
            {null}
          </PaymentSummaryPage>
        </LayerHost>
      </NavigationContext>
    </SafeAreaProvider>,
  );
  return pay;
}

const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
/**
 * The handler behind "Continue" is async, so the async `act` lets its promises settle before the
 * test looks at the page.
 */
const goOn = () => act(async () => press("Continue"));
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

test("pressing Continue again after Confirm pays only once and leaves no confirmation sheet open", async () => {
  const pay = openSummary();
  await goOn();
  press("Confirm");
  // No timer has run since "Confirm", so the payment is still pending when this press asks for the
  // sheet again. The hook must then close the sheet as it pays.
  await goOn();
  expect(screen.getByRole("dialog")).toBeTruthy();
  act(() => jest.advanceTimersByTime(1000));
  expect(screen.queryByRole("dialog")).toBeNull();
  expect(pay).toHaveBeenCalledTimes(1);
});

/**
 * `hidden` lets the query find the button even while an open sheet hides the page from the
 * accessibility tree.
 */
const isBusy = () =>
  screen.getByRole("button", { name: "Continue", hidden: true }).getAttribute("aria-busy");

async function confirm() {
  await goOn();
  press("Confirm");
  await pass(400);
}

/**
 * Biometrics fail at first, which leaves the passcode sheet waiting for the user. The returned spy
 * lets a test make them succeed later.
 */
function setPasscode() {
  useUserStore.setState({ passcode: "set" });
  useAppLockStore.setState({ isLocked: false });
  useAppSettingsStore.setState({ isDeviceSupportBiometric: true, isBiometricSupport: true });
  return jest.spyOn(biometrics, "authenticate").mockResolvedValue(false);
}

test("Continue stays busy from the passcode sheet until the payment starts, unless the user cancels", async () => {
  const authenticate = setPasscode();
  const pay = openSummary();
  await confirm();
  expect(isBusy()).toBe("true");
  press("Cancel");
  await pass(1000);
  expect(isBusy()).toBe("false");

  authenticate.mockResolvedValue(true);
  await confirm();
  // With the 400 ms in `confirm`, 900 ms have passed: the sheets are gone, but the payment hasn't
  // started. The button must stay busy through this gap, or the user could press it again.
  await pass(500);
  expect(screen.queryByRole("dialog")).toBeNull();
  expect(pay).not.toHaveBeenCalled();
  expect(isBusy()).toBe("true");
  await pass(1000);
  expect(pay).toHaveBeenCalledTimes(1);
  expect(isBusy()).toBe("false");
});

test("Continue works again if another screen closed the passcode sheet", async () => {
  setPasscode();
  // Another screen is on top of this one.
  jest.spyOn(NAVIGATION, "isFocused").mockReturnValue(false);
  openSummary();
  await confirm();
  expect(isBusy()).toBe("true");
  // Closes the sheet through the store instead of its "Cancel" button, as another screen might.
  act(() => useModalStore.getState().close(MODAL_NAMES.VERIFY_PASSCODE));
  expect(isBusy()).toBe("false");
});
