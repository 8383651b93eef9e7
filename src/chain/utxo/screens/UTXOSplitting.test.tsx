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

test("a node that doesn't answer is no empty purse", async () => {
  makeCurrent(await createTestAccount());
  useAppSettingsStore.setState({ usePreviewData: true });
  net.next({ path: "/main/node", status: 503, times: 100 });
  open();
  await screen.findByText(/^Network connection is unstable/);
  expect(screen.queryByText(/^Nothing with a spendable balance/)).toBeNull();
  expect(goBack).not.toHaveBeenCalled();
});

test("the form waits until it is known whether a split runs already", async () => {
  makeCurrent(await createTestAccount());
  useAppSettingsStore.setState({ usePreviewData: true });
  const hasLoaded = jest.spyOn(useUtxoSplitJobStore.persist, "hasLoaded").mockReturnValue(false);
  open();
  expect(screen.queryByRole("button", { name: "Continue" })).toBeNull();
  expect(screen.getByRole("progressbar")).toBeDefined();
  hasLoaded.mockRestore();
});

test("a legacy account, which has nothing to split, is led back", () => {
  const account = { name: "Old", networkMode: "MAIN_NET", userID: "1", shortAddress: "kel1" };
  useUserStore.setState({ accounts: [account], activeUser: "Old" });
  open();
  expect(goBack).toHaveBeenCalledTimes(1);
});
