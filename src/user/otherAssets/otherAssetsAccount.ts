import type { ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsNetwork, OtherAssetsStandard } from "@/base/config/otherAssets";

export type OtherAssetsAssetBalance = {
  /** In base units, as decimal text. */
  balance: string;
  decimals: number;
  standard: OtherAssetsStandard;
  symbol: string;
};

export type OtherAssetsNetworkWallet = {
  network: OtherAssetsNetwork;
  /** In the chain's own form. */
  address: string;
  /** 64 hexadecimal digits; there once the vault has given it back. */
  privateKey?: string;
  /** By asset id. */
  assets: ByName<OtherAssetsAssetBalance>;
};

/** The wallets of one main-chain account on the other chains. */
export type OtherAssetsAccount = {
  /** 0: derived from the account's recovery phrase. */
  type: number;
  /** What the wallets were derived for. Older records lack it and count as `MAIN_NET`. */
  networkMode?: string;
  /** By network. */
  networks: ByName<OtherAssetsNetworkWallet>;
};
