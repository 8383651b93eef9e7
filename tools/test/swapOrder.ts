import type { LocalNetwork } from "../../localnet/network";
import { deriveWallets } from "@/otherassets/derived/deriveWallets";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, createTestAccount } from "./accounts";

type SwapOrderParams = Omit<
  Parameters<LocalNetwork["control"]["swapRelay"]["create"]>[0],
  "wallet" | "account"
>;

/** Creates an order of ten tokens for a new account, which becomes the current one. Its wallets hold test coins. */
export async function createTestSwapOrder(
  { swapRelay }: LocalNetwork["control"],
  orderParams: SwapOrderParams,
) {
  const account = await createTestAccount();
  makeCurrent(account);
  const { networks } = await deriveWallets(account.mnemonic.join(" "), "MAIN_NET");
  const wallets = { type: 0, networkMode: "MAIN_NET", networks };
  useOtherAssetsStore.getState().upsertAccount(account.name, wallets);
  const { address: wallet } = networks[orderParams.chain === "tron" ? "tron" : "ethereum"]!;
  const { id } = await swapRelay.create({ ...orderParams, wallet, account: account.shortAddress });
  return { id, wallet };
}
