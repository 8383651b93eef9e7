// Which account an order belongs to. The relay lists orders by signing key, and the device stores the orders of all its
// accounts together.
import { entryOf, type ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsNetworkWallet } from "@/user/otherAssets/otherAssetsAccount";
import { parseThorchainBannerId } from "../../relay/bannerIds";
import { mergeThorchainOrderLists } from "./mergeThorchainOrders";
import { getThorchainCoinMeta } from "./thorchainCoins";
import type { ThorchainOrder } from "./thorchainOrder";

export type ThorchainOrderOwner = {
  /** The account's short address on the main chain. */
  norvaneAddress: string;
  /** The addresses of its wallets on the other chains. */
  addresses: readonly string[];
};

const trimmed = (text: string | undefined) => text?.trim() ?? "";

export const otherAssetsOwnedAddresses = (
  networks: ByName<Pick<OtherAssetsNetworkWallet, "address">> | undefined,
): string[] =>
  Object.values(networks ?? {})
    .map(({ address }) => trimmed(address))
    .filter((address) => address !== "");

export const hasThorchainOrderOwner = ({ norvaneAddress, addresses }: ThorchainOrderOwner) =>
  [norvaneAddress, ...addresses].some((address) => trimmed(address) !== "");

/** Whether two formats of an address may stand for the same wallet on the coin's chain. */
export function isSameCoinAddress(coinChain: string, one: string, other: string): boolean {
  const { family, adapter } = getThorchainCoinMeta(coinChain) ?? {};
  const isExact = family === "solana" || family === "tron" || adapter === "zcash";
  const [mine, theirs] = [trimmed(one), trimmed(other)];
  if (mine === "") return false;
  return isExact ? mine === theirs : mine.toLowerCase() === theirs.toLowerCase();
}

export function thorchainOrderBelongsToAccount(
  order: Pick<
    ThorchainOrder,
    "user_norvane_address" | "user_evm_address" | "coin_address" | "coin_chain"
  >,
  owner: ThorchainOrderOwner,
): boolean {
  if (!hasThorchainOrderOwner(owner)) return true;
  const account = trimmed(owner.norvaneAddress);
  if (account !== "" && account === trimmed(order.user_norvane_address)) return true;
  const evm = trimmed(order.user_evm_address).toLowerCase();
  const isEvm = (address: string) => /^\s*0x/i.test(address);
  const hasEvm =
    evm !== "" && owner.addresses.some((own) => isEvm(own) && trimmed(own).toLowerCase() === evm);
  const { coin_address: wallet = "", coin_chain: chain } = order;
  return hasEvm || owner.addresses.some((own) => isSameCoinAddress(chain, wallet, own));
}

export const ownedThorchainOrders = (
  remote: readonly ThorchainOrder[] | undefined,
  cached: readonly ThorchainOrder[],
  owner: ThorchainOrderOwner,
): ThorchainOrder[] =>
  mergeThorchainOrderLists(remote, cached).filter((order) =>
    thorchainOrderBelongsToAccount(order, owner),
  );

type Orders = ByName<ThorchainOrder>;

/** Other kinds of swaps belong to the account that lists them, and so do Thorchain orders that aren't cached yet. */
export function thorchainSwapIdBelongsToAccount(
  swapId: string | undefined,
  orders: Orders,
  networkMode: string,
  owner: ThorchainOrderOwner,
): boolean {
  if (!swapId) return false;
  const orderId = parseThorchainBannerId(swapId);
  const order = orderId ? entryOf(orders, `${networkMode}:${orderId}`) : undefined;
  return !order || thorchainOrderBelongsToAccount(order, owner);
}

export const ownedThorchainSwapIds = (
  swapIds: readonly string[],
  orders: Orders,
  networkMode: string,
  owner: ThorchainOrderOwner,
): string[] =>
  swapIds.filter((swapId) => thorchainSwapIdBelongsToAccount(swapId, orders, networkMode, owner));
