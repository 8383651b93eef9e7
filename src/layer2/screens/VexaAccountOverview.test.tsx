import { NavigationContext } from "@react-navigation/native";
import { render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QueryProvider } from "@/base/query/QueryProvider";
import { ScreenInUse } from "@/ui/navigation/screenUse";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { VexaAccountOverview } from "./VexaAccountOverview";

localNetwork();

test("before any data is requested, the tab shows the tokens' balances as loading, not as 0", async () => {
  makeCurrent(await createTestAccount());
  useServerConfigStore.setState({ serverConfig: { isDashboardVisible: true } as never });
  const address = `0x${"5".repeat(40)}`;
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContext value={{} as never}>
          <ScreenInUse value={false}>
            <VexaAccountOverview
              accountName="Ada"
              vexaAccount={{ address, balance: "1", type: 0 }}
              isBalanceKnown
              onRefresh={async () => undefined}
            />
          </ScreenInUse>
        </NavigationContext>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  expect(screen.getAllByText("Loading...")).toHaveLength(3);
  expect(screen.queryByText("0")).toBeNull();
});
