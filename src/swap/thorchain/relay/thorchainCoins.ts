// The coins that can be swapped over Thorchain, by the relay's names for their chains.
import {
  type ChainFamily,
  OTHER_ASSETS_NETWORKS,
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
} from "@/base/config/otherAssets";
import { TRADE_NETWORK_DISPLAY_NAME } from "../../tradeTerms";
import type { ThorchainCounterAsset } from "./thorchainClient";
import type { ThorchainOrder } from "./thorchainOrder";

/** Which deposit adapter a coin uses. */
export type ThorchainAdapter = ChainFamily | "zcash";

export type ThorchainCoinMeta = {
  /** The relay's name for the chain. */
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

/** The relay's name for the chain, and the coin's symbol in lowercase, as on the trade screen. */
type ThorchainPair = { chain: string; token: string };

export const matchesThorchainPayCoin = (
  { coin_chain: chain, coin }: Pick<ThorchainOrder, "coin_chain" | "coin">,
  pair: ThorchainPair,
): boolean =>
  isSame(chain, pair.chain) && (!coin?.symbol?.trim() || isSame(coin.symbol.trim(), pair.token));

/** Sent to the relay as the platform, even by the browser version. */
export const swapClientPlatform = "android";

type SwapSwitch = { platform?: string; direction?: string; chain?: string; token?: string };

/** Finds the maintenance switch that disables this pair, if there is one. */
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

/** `enabled` means that the account has a wallet on the chain. */
export const isThorchainAssetVisible = (
  { chain }: Pick<ThorchainCounterAsset, "chain">,
  enabled: boolean,
): boolean => enabled && isThorchainCoinReady(chain);
