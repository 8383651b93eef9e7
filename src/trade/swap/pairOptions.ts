// The assets that the dollar token can be swapped for.
import type { NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";
import { matchesTradeInitialPair, type TradePair } from "@/otherassets/assets/tradePair";
import { knownPairs } from "@/swap/form/knownPairs";
import { normalizeSwapGasPaymentMethods } from "@/swap/gasless/gasPayment";
import type { SwapSupportedAsset } from "@/swap/relay/terms";
import type { StablePairOption } from "./swapFormState";

/** The relay's stablecoins that the wallet supports. */
export const buildSwapPairOptions = (
  assets: readonly SwapSupportedAsset[],
  networkMode: NetworkMode,
  section: ServerConfig["otherAssets"],
): StablePairOption[] =>
  knownPairs(
    assets.filter(({ decimals = 0 }) => decimals > 0),
    networkMode,
    section,
  ).map(({ chain, token, asset }) => ({
    chain,
    token,
    decimals: asset.decimals!,
    address: asset.address!,
    gasPaymentMethods: normalizeSwapGasPaymentMethods(asset.gas_payment_methods),
    gaslessFeeType: asset.gasless_fee_type,
    gaslessFeeValue: asset.gasless_fee_value,
  }));

/** The pair that the user chose, or else the one that the screen was opened with, or else the first. */
export const selectPair = <Pair extends TradePair>(
  options: readonly Pair[],
  chosen: TradePair | undefined,
  initialPair: TradePair | undefined,
): Pair | undefined =>
  (chosen
    ? options.find(({ chain, token }) => chain === chosen.chain && token === chosen.token)
    : options.find((option) => matchesTradeInitialPair(option, initialPair))) ?? options[0];
