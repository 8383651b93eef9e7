/*
 * Tells whether a job records a given payment, comparing amounts as text, so "5" and "5.0" differ.
 * The swap ID isn't compared, so `forgetJob` checks it separately.
 */
import { isSameAddress } from "@/base/addresses/evmAddress";
import type { TransferGaslessJob } from "./useTransferGaslessFlowStore";

type Payment = Pick<
  TransferGaslessJob,
  "networkMode" | "network" | "assetSymbol" | "amount" | "buyOrderId" | "fromAddress" | "toAddress"
>;

export const isJobFor = (job: TransferGaslessJob, payment: Payment): boolean =>
  job.networkMode === payment.networkMode &&
  job.network === payment.network &&
  job.assetSymbol === payment.assetSymbol &&
  job.amount === payment.amount &&
  job.buyOrderId === payment.buyOrderId &&
  isSameAddress(job.fromAddress, payment.fromAddress) &&
  isSameAddress(job.toAddress, payment.toAddress);
