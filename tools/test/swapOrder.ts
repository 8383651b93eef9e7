import type { LocalNetwork } from "../../localnet/network";
import { deriveWallets } from "@/otherassets/derived/deriveWallets";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, openAccount } from "./accounts";

type Wish = Omit<
  Parameters<LocalNetwork["control"]["swapRelay"]["create"]>[0],
  "wallet" | "account"
>;

/** An order of ten tokens for a new account, the one in use, whose wallets hold test coins. */
export async function makeSwapOrder({ swapRelay }: LocalNetwork["control"], wish: Wish) {
  const account = await openAccount();
  makeCurrent(account);
  const { networks } = await deriveWallets(account.mnemonic.join(" "), "MAIN_NET");
  const wallets = { type: 0, networkMode: "MAIN_NET", networks };
  useOtherAssetsStore.getState().upsertAccount(account.name, wallets);
  const { address: wallet } = networks[wish.chain === "tron" ? "tron" : "ethereum"]!;
  const { id } = await swapRelay.create({ ...wish, wallet, account: account.shortAddress });
  return { id, wallet };
}
