import type { ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsNetwork, OtherAssetsStandard } from "@/base/config/otherAssets";

export type OtherAssetsAssetBalance = {
  /** In base units, as a decimal string. */
  balance: string;
  decimals: number;
  standard: OtherAssetsStandard;
  symbol: string;
};

export type OtherAssetsNetworkWallet = {
  network: OtherAssetsNetwork;
  /** In the chain's own format. */
  address: string;
  /** 64 hex digits. Undefined until it has been read from the vault. */
  privateKey?: string;
  /** By asset ID. */
  assets: ByName<OtherAssetsAssetBalance>;
};

/** An account's wallets on the other chains. */
export type OtherAssetsAccount = {
  /** 0 if the wallets are derived from the account's recovery phrase. */
  type: number;
  /** The network mode that the wallets were derived for. Missing in older records, which count as `MAIN_NET`. */
  networkMode?: string;
  /** By network. */
  networks: ByName<OtherAssetsNetworkWallet>;
};
