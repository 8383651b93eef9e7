/*
 * Renders the splitting screen with its real stores and a local network, and checks what it shows
 * when it can't yet offer the form. The cases are a node that fails, a stored job that hasn't
 * loaded, and an account of the wrong kind. Each test sets the stores before it calls `open`,
 * because the first render already depends on them.
 */
import { NavigationContext } from "@react-navigation/native";
import { render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { useUtxoSplitJobStore } from "../../payment/outputs/useUtxoSplitJobStore";
import { UTXOSplitting } from "./UTXOSplitting";

const net = localNetwork();

const goBack = jest.fn();
/**
 * The navigation context has just the two functions given here, hence the cast. A screen that used
 * more of the navigation object would fail in these tests.
 */
const open = () =>
  render(
    <NavigationContext value={{ canGoBack: () => true, goBack } as never}>
      <QueryProvider>
        <SafeAreaProvider>
          <LayerHost>
            <UTXOSplitting />
          </LayerHost>
        </SafeAreaProvider>
      </QueryProvider>
    </NavigationContext>,
  );

test("a user whose node doesn't respond isn't told that there's nothing to split", async () => {
  makeCurrent(await createTestAccount());
  useAppSettingsStore.setState({ usePreviewData: true });
  // Repeated 100 times so that automatic retries fail too.
  net.next({ path: "/main/node", status: 503, times: 100 });
  open();
  // The wait comes first: before the failure is shown, the absence of the other message would
  // prove nothing.
  await screen.findByText(/^Network connection is unstable/);
  expect(screen.queryByText(/^Nothing with a spendable balance/)).toBeNull();
  expect(goBack).not.toHaveBeenCalled();
});

test("the form isn't shown until the app knows whether a split is already running", async () => {
  makeCurrent(await createTestAccount());
  useAppSettingsStore.setState({ usePreviewData: true });
  // Must be replaced before rendering, since the checks below look at the first render without
  // waiting.
  const hasLoaded = jest.spyOn(useUtxoSplitJobStore.persist, "hasLoaded").mockReturnValue(false);
  open();
  expect(screen.queryByRole("button", { name: "Continue" })).toBeNull();
  expect(screen.getByRole("progressbar")).toBeDefined();
  hasLoaded.mockRestore();
});

test("the screen closes if the user has a legacy account", () => {
  const account = { name: "Old", networkMode: "MAIN_NET", userID: "1", shortAddress: "kel1" };
  useUserStore.setState({ accounts: [account], activeUser: "Old" });
  open();
  expect(goBack).toHaveBeenCalledTimes(1);
});
