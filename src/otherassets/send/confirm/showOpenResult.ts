import { navigationRef } from "@/ui/navigationRef";
import { getContractAddressByAssetId } from "../../assets/tokenContracts";
import { otherAssetsSection } from "../../endpoints/addresses";
import type { TransferGaslessJob } from "../../relays/jobs/useTransferGaslessFlowStore";
import type { OtherAssetsTransactionResultParams } from "../../store/useOtherAssetsLocalTxStore";
import { parseAmountUnits } from "../form/sendFormSchema";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import { showResult } from "./showResult";
import { recordSent } from "./transferResult";

/** A summary that is open for just this transfer goes on to its result. False when there is none. */
export function showOpenResult(account: string, job: TransferGaslessJob, txHash: string): boolean {
  if (!navigationRef.isReady()) return false;
  const route = navigationRef.getCurrentRoute();
  if (route?.name !== "otherAssetsSendSummary") return false;
  const open = route.params as OtherAssetsSendSummaryParams;
  const { networkMode, network, assetSymbol, amount, fromAddress, toAddress, estimatedFee } = job;
  const isIts =
    !!open.transferGaslessPath &&
    open.resumeTransferId === job.transferId &&
    open.network === network &&
    open.assetSymbol === assetSymbol &&
    open.amount === amount &&
    open.address.toLowerCase() === toAddress.toLowerCase() &&
    open.buyOrderId === job.buyOrderId;
  if (!isIts) return false;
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
    contract: getContractAddressByAssetId(networkMode, open.assetId, otherAssetsSection()),
    amount: parseAmountUnits(amount, open.decimals),
  };
  // The store tries a failed write again.
  recordSent(account, open, transfer, result).catch(() => undefined);
  showResult(
    {
      getState: () => navigationRef.getRootState(),
      dispatch: (action) => navigationRef.dispatch(action),
    },
    result,
  );
  return true;
}
