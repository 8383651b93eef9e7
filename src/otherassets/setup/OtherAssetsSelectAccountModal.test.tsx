import { act, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useModalStore } from "@/ui/modals/useModalStore";
import type { UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { OtherAssetsSelectAccountModal } from "./OtherAssetsSelectAccountModal";

const METRICS = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 0, bottom: 0, left: 0, right: 0 },
};

test("lists the accounts that can have wallets on other chains, and switches to the selected one", async () => {
  const account = (name: string, more: object = {}): UserAccount => ({
    name,
    networkMode: "MAIN_NET",
    detectorRootKey: name,
    mnemonic: ["a"],
    ...more,
  });
  const wallet = { network: "tron", address: "TUEZSdKsoDHQMeZwihtdoBiN46zxhGWYdH", assets: {} };
  await useUserStore.persist.whenLoaded();
  useUserStore.setState({
    accounts: [
      account("Ada"),
      account("Bo"),
      account("Cy"),
      account("Cy", { networkMode: "TEST_NET_2" }),
      account("Elsewhere", { networkMode: "TEST_NET_2" }),
      { name: "Legacy", networkMode: "MAIN_NET" },
    ],
    activeUser: "Ada",
    currentAccountNetworkMode: "MAIN_NET",
  });
  useOtherAssetsStore.setState({
    accounts: {
      Bo: { type: 0, networks: { tron: wallet as never } },
      Cy: { type: 0, networks: { tron: wallet as never }, networkMode: "TEST_NET_2" },
    },
  });
  render(
    <SafeAreaProvider initialMetrics={METRICS}>
      <LayerHost>
        <OtherAssetsSelectAccountModal />
      </LayerHost>
    </SafeAreaProvider>,
  );
  act(() => useModalStore.getState().open("selectOtherAssetsAccount"));
  const names = screen
    .getAllByRole("button", { name: /Other Assets/ })
    .map((row) => row.getAttribute("aria-label"));
  expect(names).toEqual([
    "Ada, Other Assets, Not created",
    "Bo, Other Assets",
    "Cy, Other Assets, Not created",
  ]);
  screen.getByText(/^TUEZSdKsoDH.*\.\.\.WYdH$/);

  await userEvent.click(screen.getByRole("button", { name: "Bo, Other Assets" }));
  expect(useUserStore.getState().activeUser).toBe("Bo");
  expect(screen.queryByText("Bo")).toBeNull();
});
