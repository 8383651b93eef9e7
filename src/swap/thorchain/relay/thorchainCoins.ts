// The coins that Thorchain swaps, by the relay's names of their chains.
import {
  type ChainFamily,
  OTHER_ASSETS_NETWORKS,
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
} from "@/base/config/otherAssets";
import { TRADE_NETWORK_DISPLAY_NAME } from "../../tradeTerms";
import type { ThorchainCounterAsset } from "./thorchainClient";
import type { ThorchainOrder } from "./thorchainOrder";

/** What a deposit is made with. */
export type ThorchainAdapter = ChainFamily | "zcash";

export type ThorchainCoinMeta = {
  /** As the relay names it. */
  chain: string;
  family: ChainFamily;
  adapter: ThorchainAdapter;
  walletNetwork: OtherAssetsNetwork;
  nativeAssetId: OtherAssetsAssetId;
};

function coin(
  walletNetwork: OtherAssetsNetwork,
  nativeAssetId: OtherAssetsAssetId,
  ownAdapter?: ThorchainAdapter,
): ThorchainCoinMeta {
  const { serviceName: chain, family } = OTHER_ASSETS_NETWORKS[walletNetwork];
  return { chain, family, adapter: ownAdapter ?? family, walletNetwork, nativeAssetId };
}

const COINS: readonly ThorchainCoinMeta[] = [
  coin("ethereum", "eth"),
  coin("bnb-smart-chain", "bnb"),
  coin("bitcoin", "btc"),
  coin("solana", "sol"),
  coin("tron", "trx"),
  coin("zcash", "zec", "zcash"),
];

const plain = (text: string | undefined) => text?.trim().toLowerCase() ?? "";
const isSame = (one: string | undefined, other: string | undefined) =>
  one?.toLowerCase() === other?.toLowerCase();

export const getThorchainCoinMeta = (chain: string | undefined): ThorchainCoinMeta | undefined =>
  COINS.find((coin) => coin.chain === plain(chain));

export const isThorchainCoinReady = (chain: string | undefined): boolean =>
  getThorchainCoinMeta(chain) !== undefined;

export const findThorchainCoinByWalletAsset = (
  nativeAssetId: string,
  walletNetwork: string,
): ThorchainCoinMeta | undefined =>
  COINS.find(
    (coin) => coin.nativeAssetId === nativeAssetId && coin.walletNetwork === walletNetwork,
  );

export function thorchainNetworkLabel(chain: string): string {
  const coin = getThorchainCoinMeta(chain);
  return coin ? TRADE_NETWORK_DISPLAY_NAME[coin.walletNetwork] : chain;
}

/** As the trade screen has it: the relay's chain, and the coin's symbol in small letters. */
type ThorchainPair = { chain: string; token: string };

export const matchesThorchainPayCoin = (
  { coin_chain: chain, coin }: Pick<ThorchainOrder, "coin_chain" | "coin">,
  pair: ThorchainPair,
): boolean =>
  isSame(chain, pair.chain) && (!coin?.symbol?.trim() || isSame(coin.symbol.trim(), pair.token));

/** The relay knows one platform. */
export const swapClientPlatform = "android";

type SwapSwitch = { platform?: string; direction?: string; chain?: string; token?: string };

/** A switch that fits takes the pair out of service. */
export const findThorchainMaintenanceSwitch = <Switch extends SwapSwitch>(
  switches: readonly Switch[] | undefined,
  platform: string,
  direction: string,
  { chain, token }: ThorchainPair,
): Switch | undefined =>
  switches?.find(
    (one) =>
      one.platform === platform &&
      one.direction === direction &&
      isSame(one.chain, chain) &&
      isSame(one.token, token),
  );

/** `enabled`: the account has a wallet there. */
export const isThorchainAssetVisible = (
  { chain }: Pick<ThorchainCounterAsset, "chain">,
  enabled: boolean,
): boolean => enabled && isThorchainCoinReady(chain);
