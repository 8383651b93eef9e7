/*
 * Opens the whole send screen for an asset given in the route and checks that it stays with that
 * asset. Depending on the case, the screen must report the token as unsendable, keep its form, or
 * offer a retry, but not switch to KELV by itself. `open` prepares the account and the remote
 * configuration before it renders, because the screen reads both from the start.
 */
import { NavigationContext, NavigationRouteContext } from "@react-navigation/native";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QueryProvider } from "@/base/query/QueryProvider";
import { LayerHost } from "@/ui/layer/LayerHost";
import type { UserAccount } from "@/user/accounts/account";
import {
  makeCurrent,
  createTestAccount,
  createLegacyTestAccount,
} from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { SendScreen } from "./SendScreen";

localNetwork();

const OFFERED = { serverConfig: { isNVTEnabled: true }, status: "ready" } as const;

/**
 * The navigation context offers only `setOptions`, which the screen calls to set its title. No
 * test here presses "Send", so `navigate` isn't needed.
 */
async function open(
  assetId: string,
  account?: UserAccount,
  config: Partial<ReturnType<typeof useServerConfigStore.getState>> = OFFERED,
) {
  makeCurrent(account ?? (await createTestAccount()));
  useServerConfigStore.setState(config);
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContext value={{ setOptions: () => undefined } as never}>
          <NavigationRouteContext value={{ key: "send", name: "send", params: { assetId } }}>
            <LayerHost>
              <SendScreen />
            </LayerHost>
          </NavigationRouteContext>
        </NavigationContext>
      </QueryProvider>
    </SafeAreaProvider>,
  );
}

// The first identifier has a valid-looking form of 64 hex digits but matches no token; the second
// is a real token opened with a legacy account.
test.each([
  ["that the node doesn't know", "ab".repeat(32), createTestAccount],
  ["that the account can't hold", DOLV_IDENTIFIERS.main, createLegacyTestAccount],
])(
  "a token %s is reported as unsendable, and isn't replaced by another asset",
  async (_, id, openOne) => {
    await open(id, await openOne());
    await screen.findByText("This token can't be sent from this account.");
    // No spinner means that the screen has stopped waiting, and no text box means that it hasn't
    // opened a form for something else.
    expect(screen.queryByRole("progressbar")).toBeNull();
    expect(screen.queryByRole("textbox")).toBeNull();
    // The selector remains usable, so the user can still change to KELV deliberately.
    fireEvent.click(screen.getByRole("button", { name: "Select asset" }));
    fireEvent.click(await screen.findByRole("radio", { name: /KELV/ }));
    await screen.findByLabelText("Amount of KELV");
  },
);

test("a form keeps its token and what was typed if the remote configuration is lost", async () => {
  await open(DOLV_IDENTIFIERS.main);
  const amount = await screen.findByLabelText("Amount of TOVI");
  fireEvent.change(amount, { target: { value: "5" } });
  act(() => useServerConfigStore.setState({ serverConfig: null, status: "error" }));
  // The typed text is state of the form, so it survives only if the form stays mounted when the
  // configuration goes.
  expect(screen.getByLabelText<HTMLInputElement>("Amount of TOVI").value).toBe("5");
});

test("a token isn't called unsendable if the remote configuration can't be loaded, and its form opens after a retry", async () => {
  // An `error` status without a configuration stands for a failed load, which says nothing about
  // the token itself.
  const isMissing = { serverConfig: null, context: null, status: "error" } as const;
  await open(DOLV_IDENTIFIERS.main, undefined, isMissing);
  const retry = await screen.findByRole("button", { name: "Retry" });
  expect(screen.queryByText("This token can't be sent from this account.")).toBeNull();
  fireEvent.click(retry);
  await screen.findByLabelText("Amount of TOVI");
});
