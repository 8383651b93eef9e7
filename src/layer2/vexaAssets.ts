// The assets that the wallet knows on the layer-2 chain: its coin and some tokens.
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";
import { findVexaContract } from "@/base/network/vexaNetwork";
import type { VexaTokenBalance } from "./vexaService";

const asset = (symbol: string, name: string, aliases: readonly string[] = [symbol]) => ({
  symbol,
  aliases,
  name,
  isNative: symbol === "VEXA",
});

export const VEXA_ASSETS = {
  VEXA: asset("VEXA", "Vexa"),
  ZIRED: asset("ZIRED", "Wrapped VEXA"),
  WKELV: asset("WKELV", "Wrapped KELV"),
  DORU: asset("DORU", "DORU Stablecoin", ["DORU", "DORUs"]),
};
export type VexaAssetId = keyof typeof VEXA_ASSETS;
type VexaAsset = { id: VexaAssetId } & (typeof VEXA_ASSETS)[VexaAssetId];

/** In the order shown on the dashboard. */
export const VEXA_TOKEN_ASSET_IDS = ["ZIRED", "WKELV", "DORU"] as const;

/** Undefined for symbols that the wallet doesn't know. */
export function getVexaAsset(symbol: string | undefined): VexaAsset | undefined {
  const ids = Object.keys(VEXA_ASSETS) as VexaAssetId[];
  const id = ids.find((one) => VEXA_ASSETS[one].aliases.includes(symbol ?? ""));
  return id && { id, ...VEXA_ASSETS[id] };
}

/** The asset's symbol on this network. */
export const getVexaAssetSymbol = (id: VexaAssetId, networkMode: NetworkMode): string =>
  id === "DORU" && networkMode === DEFAULT_NETWORK_MODE.TEST_NET_2
    ? "DORUs"
    : VEXA_ASSETS[id].symbol;

export const isVexaNativeAsset = (symbol: string | undefined): boolean =>
  getVexaAsset(symbol)?.isNative === true;

/** The token's contract address in the remote configuration. */
export function getVexaTokenContract(
  symbol: string,
  networkMode: NetworkMode,
  config: ServerConfig | null | undefined,
): string | undefined {
  const found = getVexaAsset(symbol);
  return found && !found.isNative
    ? findVexaContract(
        `${found.id as (typeof VEXA_TOKEN_ASSET_IDS)[number]}_ADDRESS`,
        networkMode,
        config,
      )
    : undefined;
}

/**
 * The service's entry for a token. Anyone can give their own token this name, so if the token's contract is known, only
 * that one counts.
 */
export function findVexaTokenBalance(
  tokens: readonly VexaTokenBalance[] | undefined,
  symbol: string,
  contract: string | undefined,
): VexaTokenBalance | undefined {
  if (contract) {
    const wanted = contract.toLowerCase();
    return tokens?.find(({ token }) => token.address?.toLowerCase() === wanted);
  }
  const aliases: readonly string[] = getVexaAsset(symbol)?.aliases ?? [symbol];
  return tokens?.find(({ token }) => aliases.includes(token.symbol ?? ""));
}
