import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { waitUntil } from "../../../tools/test/waitUntil";
import { deriveWallets } from "../derived/deriveWallets";
import { refreshBalances } from "./refreshBalances";

const network = localNetwork();
const owner = { accountName: "Ada", networkMode: "MAIN_NET" };
const PHRASE = `${"abandon ".repeat(11)}about`;

const balanceOf = (name: OtherAssetsNetwork, id: OtherAssetsAssetId) =>
  useOtherAssetsStore.getState().accounts.Ada!.networks[name]!.assets[id]!.balance;

beforeEach(async () => {
  await loadMainNetConfig();
  const { networks } = await deriveWallets(PHRASE, "MAIN_NET");
  const Ada = { type: 0, networkMode: "MAIN_NET", networks };
  useOtherAssetsStore.setState({ accounts: { Ada } });
  useUserStore.setState({ activeUser: "Ada", currentAccountNetworkMode: "MAIN_NET" });
});

test("a chain that is slow to respond delays only its own balance", async () => {
  network.next({ path: "/bitcoin/address", delay: 3000 });
  let hasEnded = false;
  const run = refreshBalances(owner).finally(() => (hasEnded = true));
  await waitUntil(() => balanceOf("ethereum", "eth") !== "0" && balanceOf("zcash", "zec") !== "0");
  expect(hasEnded).toBe(false);
  expect(await run).toEqual({ isComplete: true, hasTronChange: true });
  expect(balanceOf("bitcoin", "btc")).toBe("3500000");
  expect(balanceOf("ethereum", "eth")).toBe(String(10n ** 18n));
});
