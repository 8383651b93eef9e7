import { StackActions, useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import { isOwnerActive, type SwapOwner, type SwapOrderParams } from "@/swap/form/createOrder";
import { placeOrder, resumeSell, type FormCallbacks } from "@/swap/form/placeOrder";
import { mapSwapSubmitError, type SwapSubmitError } from "@/swap/form/submitErrors";
import { SWAP_TRANSFER_GASLESS_METHOD } from "@/swap/gasless/gasPayment";
import type { SwapDirection } from "@/swap/relay/order";
import { swapChainToNetwork } from "@/swap/relay/swapChains";
import { useInFront } from "@/ui/navigation/useInFront";
import type { SwapTradeAsset } from "../tradeAsset";
import { checkForwarderFee, checkTransferRelay } from "./stablecoinGasCheck";
import type { StablePairOption } from "./swapFormState";
import type { StablecoinGas } from "./useStablecoinGas";

type Form = {
  owner: SwapOwner;
  direction: SwapDirection;
  asset: SwapTradeAsset;
  pair: StablePairOption | undefined;
  walletAddress: string;
  /** In base units. Undefined while the form can't be submitted. */
  amountRaw: bigint | undefined;
  tokenDecimals: number;
  tokenGas: { gasless: boolean; fee: string | undefined };
  stablecoinGas: StablecoinGas;
  refetchPairs: () => Promise<readonly StablePairOption[] | undefined>;
  /** Called once the order's screen has replaced the form. */
  onOpened: () => void;
};

/** Creates the order, and replaces the form with the order's progress screen. */
export function useServiceSubmit(form: Form) {
  const navigation = useNavigation();
  const isInFront = useInFront();
  const isRunning = useRef(false);
  const [isSubmitting, setIsSubmitting] = useState(false);
  const [error, setError] = useState<SwapSubmitError>();
  const { owner, direction, asset, pair, amountRaw, tokenGas, stablecoinGas } = form;
  const isSell = direction === "sell_nvt";
  const method = stablecoinGas.method === "native" ? undefined : stablecoinGas.method;
  const isForwarded = method !== undefined && !stablecoinGas.isRelayed;

  const exit: FormCallbacks = {
    isInFront,
    openProgress: (params) => {
      navigation.dispatch(StackActions.replace("otherAssetsSwapProgress", params));
      form.onOpened();
    },
  };

  const gasTerms = async (swapped: StablePairOption, amount: bigint) => {
    if (!method) return {};
    if (isForwarded) return checkForwarderFee(swapped, form.refetchPairs);
    const network = swapChainToNetwork(swapped.chain)!;
    return checkTransferRelay(stablecoinGas, amount, { accountName: owner.accountName, network });
  };

  const create = async (): Promise<boolean> => {
    const resumed = isSell ? await resumeSell(owner, exit) : undefined;
    if (resumed !== undefined) return resumed;
    if (!pair || amountRaw === undefined) return false;
    const terms = await gasTerms(pair, amountRaw);
    if ("problem" in terms) {
      setError({ isGasless: false, value: terms.problem });
      return false;
    }
    if (!isInFront() || !isOwnerActive(owner)) return false;
    const orderParams: SwapOrderParams = {
      direction,
      amount: String(amountRaw),
      chain: pair.chain,
      token: pair.token,
      nvt: { identifier: asset.id, symbol: asset.symbol },
      walletAddress: form.walletAddress,
      gasless: isSell && tokenGas.gasless,
      gasPaymentMethod: method && (isForwarded ? method : SWAP_TRANSFER_GASLESS_METHOD),
    };
    const { fee } = tokenGas;
    return placeOrder(owner, orderParams, { ...terms, fee, decimals: form.tokenDecimals }, exit);
  };

  const submit = async (): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setError(undefined);
    setIsSubmitting(true);
    try {
      return await create();
    } catch (error) {
      const mapped = mapSwapSubmitError(error, isForwarded);
      console.warn("[trade:swap] placing the order failed:", mapped, error);
      setError(mapped);
      return false;
    } finally {
      isRunning.current = false;
      setIsSubmitting(false);
    }
  };

  return {
    clearError: () => setError(undefined),
    formState: {
      submit,
      isSubmitting,
      submitError: error?.value,
      submitErrorIsGasless: error?.isGasless ?? false,
    },
  };
}
