import { StackActions, useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useModalStore } from "@/ui/modals/useModalStore";
import { SwapNvtPaymentError } from "../payment/tokenPaymentRules";
import { useSwapNvtPaymentStore } from "../payment/useSwapNvtPaymentStore";
import {
  findSellDraft,
  isStillOwner,
  makeSwapOrder,
  openSell,
  sellDraftOf,
  type SwapProgressStart,
  type SwapWish,
} from "./createOrder";
import {
  CLIENT_UPDATE_REQUIRED_CODE,
  mapSwapSubmitError,
  SWAP_MAINTENANCE_CODE,
  swapSubmitErrorKey,
} from "./submitErrors";
import type { FormProblem, SwapForm } from "./useSwapForm";

const LOADING_MS = 3000;

/** What still keeps the form from making an order. */
function problemOf(form: SwapForm): FormProblem | undefined {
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

/** Makes the order and opens its progress screen in place of the form. */
export function useSwapSubmit(form: SwapForm) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const [isCreating, setIsCreating] = useState(false);
  const [error, setError] = useState<string>();
  const { owner, isSell } = form;

  const openProgress = (start: SwapProgressStart) =>
    navigation.dispatch(StackActions.replace("otherAssetsSwapProgress", start));

  const create = async () => {
    const { direction, chain, token, nvt, walletAddress, fromRaw, from, nvtGas } = form;
    if (isSell) {
      // Its code may have come with this very press.
      const hasLoaded = await useSwapNvtPaymentStore.persist.whenLoaded(LOADING_MS);
      if (!hasLoaded) throw new SwapNvtPaymentError("storage");
      // One that was made before, and whose screen has never opened, comes first.
      const draft = findSellDraft(owner);
      if (draft) return openSell(draft, owner, openProgress);
    }
    const problem = problemOf(form);
    if (problem) return setError(t(problem.key, problem.values));
    if (!nvt || fromRaw === undefined || from.decimals === undefined) return undefined;

    const wish: SwapWish = {
      direction,
      amount: String(fromRaw),
      chain,
      token,
      nvt: { identifier: nvt.identifier, symbol: nvt.symbol },
      walletAddress,
      gasless: isSell && nvtGas.gasless,
    };
    const answer = await makeSwapOrder(owner, wish);
    if (isSell) {
      const terms = { fee: form.gaslessFee, decimals: from.decimals };
      return openSell(sellDraftOf(owner, wish, answer, terms), owner, openProgress);
    }
    if (!isStillOwner(owner)) return undefined;
    const { identifier: nvtIdentifier, symbol: nvtSymbol } = nvt;
    return openProgress({ swapId: answer.order.swap_id, nvtIdentifier, nvtSymbol });
  };

  const submit = async () => {
    if (isCreating) return;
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
      setIsCreating(false);
    }
  };
  return { submit: () => void submit(), isCreating, error, clearError: () => setError(undefined) };
}
