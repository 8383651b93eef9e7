import { useIsFocused } from "@react-navigation/native";
import { useState } from "react";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isUpdating } from "@/base/query/useApiState";
import { resolveTransferGaslessUrl } from "@/otherassets/endpoints/urls";
import { resolveTronGaslessContracts } from "@/otherassets/relays/tron/tronRules";
import {
  useTransferGaslessEligibility,
  useTransferSupportedOtherAssets,
} from "@/otherassets/relays/transfer/queries";
import {
  findTransferGaslessAsset,
  transferGaslessChainForNetwork,
  transferGaslessFeeRaw,
} from "@/otherassets/relays/transfer/transferPath";
import {
  formatSwapUsdtGasFee,
  isSwapTransferGaslessApplicable,
  isSwapTransferGaslessEligible,
  isTronUsdtGasApplicable,
  resolveSwapUsdtGasFeeRaw,
  type SwapGasPaymentMethod,
} from "@/swap/gasless/gasPayment";
import { swapGaslessMethodForToken } from "@/swap/gasless/payload";
import { useTronNonceWait } from "@/swap/gasless/useSwapGaslessCooldownStore";
import type { SwapDirection } from "@/swap/relay/order";
import { swapChainToNetwork } from "@/swap/relay/swapChains";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { StablePairOption } from "./swapFormState";

type Swap = {
  direction: SwapDirection;
  nvtIdentifier: string;
  pair: StablePairOption | undefined;
  walletAddress: string;
};

/**
 * Lets the user pay the network fee of a buy's deposit in the stablecoin. On EVM chains, the transfer relay makes this
 * possible. On Tron, it's the swap relay's own forwarder. Reports whether it's available, and at what price.
 */
export function useStablecoinGas({ direction, nvtIdentifier, pair, walletAddress }: Swap) {
  const isFocused = useIsFocused();
  const networkMode = useCurrentAccountNetworkMode();
  const section = useServerConfigStore((state) => state.serverConfig?.otherAssets);
  const swap = { direction, nvtIdentifier, pair };
  const token = swapGaslessMethodForToken(pair?.token) ?? "usdt";

  const isTron = isTronUsdtGasApplicable(swap);
  const isRelayed =
    !!resolveTransferGaslessUrl(section, networkMode) && isSwapTransferGaslessApplicable(swap);
  const network = swapChainToNetwork(pair?.chain);
  const chain = network && transferGaslessChainForNetwork(network);
  const assets = useTransferSupportedOtherAssets(networkMode, { enabled: isFocused && isRelayed });
  const asset = isRelayed ? findTransferGaslessAsset(assets.data, chain, token) : undefined;
  const eligibility = useTransferGaslessEligibility(
    networkMode,
    { chain, fromAddress: walletAddress, token },
    { enabled: isFocused && asset !== undefined, errorRefetchIntervalMs: 15_000 },
  );
  const isEligible = isTron
    ? (pair?.gasPaymentMethods.includes("usdt") ?? false)
    : isRelayed &&
      isSwapTransferGaslessEligible({
        pair,
        transferAsset: asset,
        eligibility: eligibility.data,
      });

  const [chosen, setChosen] = useState(false);
  if (chosen && !isEligible) setChosen(false);
  const method: SwapGasPaymentMethod = chosen && isEligible ? token : "native";

  const tron = useTronNonceWait({
    networkMode,
    walletAddress,
    contracts: resolveTronGaslessContracts(networkMode, section),
    enabled: isTron && method !== "native",
  });
  const feeOf = (amount: bigint | undefined): bigint | undefined => {
    if (!isRelayed) return resolveSwapUsdtGasFeeRaw(pair, amount);
    return isEligible ? transferGaslessFeeRaw(asset) : undefined;
  };
  return {
    /** The stablecoin that the fee would be paid in. */
    token,
    isTron,
    isRelayed,
    isEligible,
    method,
    setChosen,
    /** The transfer relay's terms, as the user has seen them. */
    relayAsset: asset,
    /** Refetches the transfer relay's terms. Resolves to undefined if that fails. */
    readRelayTerms: async () => {
      const [list, own] = await Promise.all([assets.refetch(), eligibility.refetch()]);
      if (list.isError || own.isError || !list.data || !own.data) return undefined;
      return { asset: findTransferGaslessAsset(list.data, chain, token), eligibility: own.data };
    },
    isLoading: isRelayed && (isUpdating(assets) || isUpdating(eligibility)),
    isNonceBlocking: tron.isWaiting,
    isNonceLoading: tron.isLoading,
    feeOf,
    feeTextOf: (amount: bigint | undefined): string | undefined => {
      if (!isRelayed) return formatSwapUsdtGasFee(pair, amount);
      const fee = feeOf(amount);
      if (fee === undefined || !pair) return undefined;
      const units = bn(fee).shiftedBy(-pair.decimals);
      return `${amountFormatted(units, pair.decimals, "floor")} ${token.toUpperCase()}`;
    },
  };
}

export type StablecoinGas = ReturnType<typeof useStablecoinGas>;
