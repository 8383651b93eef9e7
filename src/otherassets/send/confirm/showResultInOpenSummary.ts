import { navigationRef } from "@/ui/navigationRef";
import { getContractAddressByAssetId } from "../../assets/tokenContracts";
import { otherAssetsSection } from "../../endpoints/urls";
import type { TransferGaslessJob } from "../../relays/jobs/useTransferGaslessFlowStore";
import type { OtherAssetsTransactionResultParams } from "../../store/useOtherAssetsLocalTxStore";
import { parseAmountUnits } from "../form/sendFormSchema";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import { showResult } from "./showResult";
import { recordSent } from "./transferResult";

/** If the summary of this transfer is open, replaces it with the result. Otherwise returns false. */
export function showResultInOpenSummary(
  account: string,
  job: TransferGaslessJob,
  txHash: string,
): boolean {
  if (!navigationRef.isReady()) return false;
  const route = navigationRef.getCurrentRoute();
  if (route?.name !== "otherAssetsSendSummary") return false;
  const openParams = route.params as OtherAssetsSendSummaryParams;
  const { networkMode, network, assetSymbol, amount, fromAddress, toAddress, estimatedFee } = job;
  const isMatch =
    !!openParams.transferGaslessPath &&
    openParams.resumeTransferId === job.transferId &&
    openParams.network === network &&
    openParams.assetSymbol === assetSymbol &&
    openParams.amount === amount &&
    openParams.address.toLowerCase() === toAddress.toLowerCase() &&
    openParams.buyOrderId === job.buyOrderId;
  if (!isMatch) return false;
  const result: OtherAssetsTransactionResultParams = {
    txHash,
    networkMode,
    network,
    assetSymbol,
    amount,
    fromAddress,
    toAddress,
    estimatedFee,
    nativeSymbol: assetSymbol,
    timestamp: Date.now(),
    gaslessFee: true,
    ...(job.buyOrderId && { isOrder: true }),
  };
  const transfer = {
    contract: getContractAddressByAssetId(networkMode, openParams.assetId, otherAssetsSection()),
    amount: parseAmountUnits(amount, openParams.decimals),
  };
  // The store retries failed writes by itself.
  recordSent(account, openParams, transfer, result).catch(() => undefined);
  showResult(
    {
      getState: () => navigationRef.getRootState(),
      dispatch: (action) => navigationRef.dispatch(action),
    },
    result,
  );
  return true;
}
