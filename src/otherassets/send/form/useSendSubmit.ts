import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { chainTypeForOtherAssetsNetwork } from "@/contacts/chains";
import { useNicknameOf } from "@/contacts/useAddressBookStore";
import type { KeyedText } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { chainModuleOf } from "../../chainModules";
import type { TransferFee } from "../../transfers/plannedTransfer";
import { balanceProblem } from "../balanceProblem";
import { showToast, STICKY } from "../showToast";
import { parseAmountUnits } from "./sendFormSchema";
import type { FeeEstimate } from "./useFeeEstimate";
import type { GaslessChoice } from "./useGaslessChoice";
import { useLatestForKey } from "./useLatestForKey";
import type { RelayRecords } from "./useRelayRecords";
import { type TransferDraft, draftKeyOf } from "./useTransferDraft";

type Form = {
  draft: TransferDraft;
  records: RelayRecords;
  estimate: FeeEstimate;
  gasless: GaslessChoice;
  buyOrderId: string | undefined;
};

/** Checks the transfer once more, including on its chain, and opens the summary. */
export function useSendSubmit(form: Form) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { draft } = form;
  const { networkMode, network, asset, native, recipient } = draft;
  const nickname = useNicknameOf(recipient ?? "", chainTypeForOtherAssetsNetwork(network));
  const draftKey = JSON.stringify([draftKeyOf(draft), form.gasless.toggles]);
  const latestOf = useLatestForKey(draftKey, form);
  /**
   * Like `latestOf`, but also undefined once the user has left the form. Otherwise, this form's summary could
   * replace another one that they've opened.
   */
  const latestIfFocused = () => (navigation.isFocused() ? latestOf(draftKey) : undefined);
  const [checked, setChecked] = useState<string>();

  const showProblem = ({ key: text, values, isSticky }: KeyedText & { isSticky?: true }) =>
    showToast("error", t(text, values), isSticky && STICKY);

  const check = async (): Promise<void> => {
    if (!(form.gasless.isOn ? form.gasless.isFeeReady : form.estimate.fee)) return;
    if (!draft.name || !draft.account) {
      showProblem({ key: "otherAssets:send.accountUnavailable" });
      return;
    }
    if (!network || !asset || !native || !draft.sender || !recipient) return;
    const values = draft.cleanValues();

    let assessed: TransferFee | undefined;
    try {
      const { assess } = await chainModuleOf(network).transfers();
      // For tokens on Tron, the estimate is all there is to check.
      if (assess && draft.isNative) {
        const amount = parseAmountUnits(values.amount, draft.decimals);
        assessed = await assess({ networkMode, asset, from: draft.sender, to: recipient, amount });
      }
    } catch (error) {
      if (!latestIfFocused()) return;
      console.error(`Failed to verify the ${asset.symbol} transfer before sending:`, error);
      showProblem({ key: "common:networkError" });
      return;
    }
    // If balances or fees were updated in the meantime, continue with the new ones.
    const latest = latestIfFocused();
    if (!latest) return;
    if (assessed?.problem) {
      showProblem(assessed.problem);
      return;
    }

    const { gasless, records, buyOrderId } = latest;
    const { decimals, balance, nativeBalance } = latest.draft;
    const { symbol: token } = asset;
    if (gasless.isOn && gasless.path === "needs_onchain_approve") {
      const about = { native: native.symbol, token };
      showProblem({ key: "otherAssets:send.needsOnchainApprove", values: about });
      return;
    }
    if (gasless.isOn && records.relayAsset && !gasless.path) {
      const about = { token };
      showProblem({ key: "otherAssets:send.transferGaslessEligibilityUnavailable", values: about });
      return;
    }
    // A new balance starts a new fee estimate. Until that's ready, use the last one.
    const estimated = latest.estimate.fee ?? form.estimate.fee;
    const coinFee = assessed?.fee ?? estimated?.minFee ?? estimated?.fee;
    if (gasless.isOn ? !gasless.isFeeReady : coinFee === undefined) {
      showProblem({ key: "common:networkError" });
      return;
    }
    const problem = balanceProblem({
      asset,
      nativeSymbol: native.symbol,
      decimals,
      amount: parseAmountUnits(values.amount, decimals),
      balance,
      nativeBalance,
      coinFee: gasless.isOn ? 0n : coinFee!,
      tokenFee: gasless.fee,
      isGasless: gasless.isOn,
      minimum: gasless.minimum,
    });
    if (problem) {
      showProblem(problem);
      return;
    }
    const path = gasless.path === "needs_onchain_approve" ? undefined : gasless.path;
    navigation.navigate("otherAssetsSendSummary", {
      network,
      assetId: asset.id,
      assetSymbol: asset.symbol,
      address: recipient,
      amount: values.amount,
      decimals,
      nickname,
      useGasless: gasless.isOn,
      buyOrderId,
      ...(path && { transferGaslessPath: path, transferGaslessFee: String(gasless.fee) }),
    });
  };

  // The chain may be slow to respond. Meanwhile, the form must show that something is happening.
  const isChecking = checked === draftKey;
  const submit = async () => {
    if (isChecking) return;
    setChecked(draftKey);
    await check().finally(() =>
      setChecked((current) => (current === draftKey ? undefined : current)),
    );
  };
  return { submit, isChecking };
}
