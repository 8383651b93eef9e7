import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { createSwapRelayClient, getSwapRelayUrl } from "./swapRelay";

test("each network mode has its own relay, and none before the configuration is there", () => {
  expect(getSwapRelayUrl("MAIN_NET")).toBeUndefined();
  useServerConfigStore.getState().setServerConfig({
    otherAssets: { swapMainnetRelayUrl: "https://main", swapTestnetRelayUrl: "https://test" },
  });
  expect(["MAIN_NET", "TEST_NET_2", "Home"].map(getSwapRelayUrl)).toEqual([
    "https://main",
    "https://test",
    "https://test",
  ]);
  expect(createSwapRelayClient("MAIN_NET").baseURL).toBe("https://main");
});
