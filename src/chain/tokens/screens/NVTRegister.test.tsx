import { NavigationContext } from "@react-navigation/native";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { ConfirmContext } from "@/ui/confirm/confirmContext";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { NVTRegister } from "./NVTRegister";

localNetwork();

test.each([
  ["closes the form", true, 1],
  ["doesn't close another screen that the user has opened", false, 0],
])("a successful registration %s", async (_, isFocused, timesBack) => {
  makeCurrent(await createTestAccount());
  const goBack = jest.fn();
  const confirm = jest.fn().mockResolvedValue(true);
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContext value={{ goBack, isFocused: () => isFocused } as never}>
          <ConfirmContext value={confirm}>
            <NVTRegister />
          </ConfirmContext>
        </NavigationContext>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  for (const field of screen.getAllByRole("textbox")) {
    fireEvent.change(field, { target: { value: "100" } });
  }
  const button = () => screen.getByRole("button", { name: "Register" });
  await waitFor(() => expect(button().getAttribute("aria-disabled")).not.toBe("true"));
  fireEvent.click(button());
  const title = "Registration Successful";
  await waitFor(() => expect(confirm).toHaveBeenLastCalledWith(expect.objectContaining({ title })));
  await act(async () => undefined);
  expect(goBack).toHaveBeenCalledTimes(timesBack);
});
