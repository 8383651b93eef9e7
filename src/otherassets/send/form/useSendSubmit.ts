import { useNavigation } from "@react-navigation/native";
import { bitcoinNetFor } from "@/base/addresses/bitcoinAddress";
import { zcashNetFor } from "@/base/addresses/zcashAddress";
import { chainTypeForOtherAssetsNetwork } from "@/contacts/chains";
import { useNicknameOf } from "@/contacts/useAddressBookStore";
import { useTranslation } from "@/i18n/useTranslation";
import { networkTransfersOf } from "../../transfers/networkTransfers";
import type { TransferFee, TransferText } from "../../transfers/plannedTransfer";
import { balanceProblem } from "../balanceProblem";
import { showToast, STICKY } from "../showToast";
import { normalizeRecipient, parseAmountUnits } from "./sendFormSchema";
import type { FeeEstimate } from "./useFeeEstimate";
import type { GaslessChoice } from "./useGaslessChoice";
import { useIsCurrent } from "./useIsCurrent";
import type { RelayRecords } from "./useRelayRecords";
import { inputsKeyOf, type TransferDraft } from "./useTransferDraft";

type Form = {
  draft: TransferDraft;
  records: RelayRecords;
  estimate: FeeEstimate;
  gasless: GaslessChoice;
  buyOrderId: string | undefined;
};

/** Checks the transfer once more, with the chain, and opens its summary. */
export function useSendSubmit({ draft, records, estimate, gasless, buyOrderId }: Form) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { networkMode, network, asset, native } = draft;
  const nickname = useNicknameOf(
    draft.values.address.trim(),
    chainTypeForOtherAssetsNetwork(network),
  );
  const key = JSON.stringify([inputsKeyOf(draft), gasless.isOn, gasless.path, String(gasless.fee)]);
  const isCurrent = useIsCurrent(key);

  const refuse = ({ key: text, values, isSticky }: TransferText & { isSticky?: true }) =>
    showToast("error", t(text, values), isSticky && STICKY);

  return async (): Promise<void> => {
    if (!(gasless.isOn ? gasless.isFeeReady : estimate.fee)) return;
    if (!draft.name || !draft.account) {
      refuse({ key: "otherAssets:send.accountUnavailable" });
      return;
    }
    const values = draft.cleanValues();
    if (!network || !asset || !native || !draft.sender) return;
    const amount = parseAmountUnits(values.amount, draft.decimals);
    let coinFee = gasless.isOn ? 0n : (estimate.fee!.leastFee ?? estimate.fee!.fee);

    const { assess } = await networkTransfersOf(network);
    // Of Tron's tokens the estimate is all that there is to know.
    if (assess && draft.isNative) {
      const plan = { networkMode, asset, from: draft.sender, to: values.address, amount };
      let assessed: TransferFee;
      try {
        assessed = await assess(plan);
      } catch (error) {
        if (!isCurrent(key)) return;
        console.error(`Failed to verify the ${asset.symbol} transfer before sending:`, error);
        refuse({ key: "common:networkError" });
        return;
      }
      if (!isCurrent(key)) return;
      if (assessed.refusal) {
        refuse(assessed.refusal);
        return;
      }
      coinFee = assessed.fee;
    }
    if (!isCurrent(key)) return;

    const { relayAsset } = records;
    const { symbol: token } = asset;
    if (gasless.isOn && gasless.path === "needs_onchain_approve") {
      const about = { native: native.symbol, token };
      refuse({ key: "otherAssets:send.needsOnchainApprove", values: about });
      return;
    }
    if (gasless.isOn && relayAsset && !gasless.path) {
      const about = { token };
      refuse({ key: "otherAssets:send.transferGaslessEligibilityUnavailable", values: about });
      return;
    }
    const problem = balanceProblem({
      asset,
      nativeSymbol: native.symbol,
      decimals: draft.decimals,
      amount,
      balance: draft.balance,
      nativeBalance: draft.nativeBalance,
      coinFee,
      tokenFee: gasless.fee,
      isGasless: gasless.isOn,
      minimum: gasless.minimum,
    });
    if (problem) {
      refuse(problem);
      return;
    }
    const address = normalizeRecipient(
      network,
      values.address,
      bitcoinNetFor(networkMode),
      zcashNetFor(networkMode),
    );
    if (!address) return;
    const path = gasless.path === "needs_onchain_approve" ? undefined : gasless.path;
    navigation.navigate("otherAssetsSendSummary", {
      network,
      assetId: asset.id,
      assetSymbol: asset.symbol,
      address,
      amount: values.amount,
      decimals: draft.decimals,
      nickname,
      useGasless: gasless.isOn,
      buyOrderId,
      ...(path && { transferGaslessPath: path, transferGaslessFee: String(gasless.fee) }),
    });
  };
}
