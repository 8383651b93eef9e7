// The result of a sent transfer, and the record that the history shows until the chain lists it.
import { TRON_TRANSACTION_EXPIRATION_FALLBACK_MS } from "../../chains/outcomes";
import { fromBaseUnits } from "../../assets/units";
import {
  type OtherAssetsTransactionResultParams,
  useOtherAssetsLocalTxStore,
} from "../../store/useOtherAssetsLocalTxStore";
import type { PlannedTransfer } from "../../transfers/plannedTransfer";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { SendResult } from "./sendResult";
import type { SummaryTransfer } from "./useSummaryTransfer";

type Sent = SendResult & { kind: "sent" };

export function resultOf(
  params: OtherAssetsSendSummaryParams,
  { transfer, native, method }: SummaryTransfer,
  { txHash, fee, isFeeInToken, tronExpiration, solanaLastValidBlockHeight, ...sent }: Sent,
): OtherAssetsTransactionResultParams {
  const { network, assetSymbol, amount, decimals } = params;
  const timestamp = Date.now();
  const feeAmount = fromBaseUnits(fee, isFeeInToken ? decimals : native.decimals);
  const isRelayed = method === "transferRelay";
  return {
    txHash,
    networkMode: transfer.networkMode,
    network,
    assetSymbol,
    amount,
    fromAddress: transfer.from,
    toAddress: params.address,
    estimatedFee: `${feeAmount} ${isFeeInToken ? assetSymbol : native.symbol}`,
    nativeSymbol: isRelayed ? assetSymbol : native.symbol,
    timestamp,
    gaslessFee: isRelayed || !!params.useGasless,
    ...(params.buyOrderId && { isOrder: true }),
    ...(network === "tron" && {
      tronExpiration:
        tronExpiration && tronExpiration > 0
          ? tronExpiration
          : timestamp + TRON_TRANSACTION_EXPIRATION_FALLBACK_MS,
    }),
    ...(network === "solana" && { solanaLastValidBlockHeight }),
    ...(sent.outpoints && { outpoints: sent.outpoints, earlier: sent.earlier }),
  };
}

/**
 * Call this as soon as a sent transfer has an ID. It resolves once the record is saved, so that a reload can't hide the
 * payment.
 */
export async function recordSent(
  account: string,
  params: OtherAssetsSendSummaryParams,
  { contract, amount }: Pick<PlannedTransfer, "contract" | "amount">,
  result: OtherAssetsTransactionResultParams,
): Promise<void> {
  const { getState, persist } = useOtherAssetsLocalTxStore;
  getState().addLocalTx(account, {
    ...result,
    assetId: params.assetId,
    contractAddress: contract,
    decimals: params.decimals,
    value: String(amount),
  });
  await persist.flush();
}
