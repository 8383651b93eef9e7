import { StackActions, useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import type { KeyedText } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useInFront } from "@/ui/navigation/useInFront";
import type { SwapOrderParams } from "./createOrder";
import { placeOrder, resumeSell, type FormCallbacks } from "./placeOrder";
import {
  CLIENT_UPDATE_REQUIRED_CODE,
  mapSwapSubmitError,
  SWAP_MAINTENANCE_CODE,
  swapSubmitErrorKey,
} from "./submitErrors";
import type { SwapForm } from "./useOtherAssetsSwapForm";

/** Why the form can't create an order yet. */
function problemOf(form: SwapForm): KeyedText | undefined {
  const { isSell, fromAmount, walletAddress, owner, nvt, nvtGas } = form;
  if (isSell && !nvtGas.ready) return { key: "common:loading" };
  if (fromAmount === "") return { key: "otherAssets:swap.errors.amountRequired" };
  if (!walletAddress || !owner.accountAddress || !nvt) {
    return { key: "otherAssets:swap.errors.recipientRequired" };
  }
  if (form.gasProblem) return form.gasProblem;
  if (isSell && !form.coversFee()) return { key: "otherAssets:swap.nvtGas.errors.insufficient" };
  return form.amountProblem;
}

/** Creates the order, and replaces the form with the order's progress screen. */
export function useSwapSubmit(form: SwapForm) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const [isCreating, setIsCreating] = useState(false);
  /** Keeps two quick presses from creating two orders. */
  const isRunning = useRef(false);
  const [error, setError] = useState<string>();
  const { owner, isSell } = form;

  const callbacks: FormCallbacks = {
    isInFront: useInFront(),
    openProgress: (params) =>
      navigation.dispatch(StackActions.replace("otherAssetsSwapProgress", params)),
  };

  const create = async () => {
    const { direction, chain, token, nvt, walletAddress, fromRaw, from, nvtGas } = form;
    if (isSell && (await resumeSell(owner, callbacks)) !== undefined) return;
    const problem = problemOf(form);
    if (problem) return setError(t(problem.key, problem.values));
    if (!nvt || fromRaw === undefined || from.decimals === undefined || !callbacks.isInFront())
      return;

    const orderParams: SwapOrderParams = {
      direction,
      amount: String(fromRaw),
      chain,
      token,
      nvt: { identifier: nvt.identifier, symbol: nvt.symbol },
      walletAddress,
      gasless: isSell && nvtGas.gasless,
    };
    await placeOrder(
      owner,
      orderParams,
      { fee: form.gaslessFee, decimals: from.decimals },
      callbacks,
    );
  };

  const submit = async () => {
    if (isRunning.current) return;
    isRunning.current = true;
    setError(undefined);
    setIsCreating(true);
    try {
      await create();
    } catch (failure) {
      const mapped = mapSwapSubmitError(failure, false);
      console.warn("[swap] submit failed", mapped, failure);
      const { requestForceUpdatePrompt, requestMaintenancePrompt } = useModalStore.getState();
      if (mapped.value === SWAP_MAINTENANCE_CODE) return requestMaintenancePrompt();
      if (mapped.value === CLIENT_UPDATE_REQUIRED_CODE) requestForceUpdatePrompt();
      const key = swapSubmitErrorKey(mapped);
      setError(key ? t(key) : mapped.value);
    } finally {
      isRunning.current = false;
      setIsCreating(false);
    }
  };
  return { submit: () => void submit(), isCreating, error, clearError: () => setError(undefined) };
}
