import { isSameAddress } from "@/base/addresses/evmAddress";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { OtherAssetsSendSummaryParams } from "../../send/sendSummaryParams";
import type { TransferGaslessAsset, TransferGaslessSubmitBody } from "../transfer/transferRecords";
import type { SignedTronForwardRequest } from "../tron/tronRecords";

type Common = {
  /** The relay's URL when the request was signed. */
  origin: string;
  networkMode: string;
  network: OtherAssetsNetwork;
  /** In base units, without the fee. */
  recipientAmount: string;
  /** The buy order that this pays. */
  buyOrderId?: string;
  /** Parameters for reopening the summary that started the payment. */
  resumeParams?: OtherAssetsSendSummaryParams;
};

/** A transfer for the transfer relay. */
export type GaslessSubmission = Common & {
  /** As it was when the request was signed. */
  asset: TransferGaslessAsset;
  idempotencyKey: string;
  body: TransferGaslessSubmitBody;
  /** The swap order whose deposit this pays. */
  swapId?: string;
  /** Set once the relay has accepted the transfer. */
  transferId?: string;
};

/** A transfer for the Tron relay. */
export type SavedTronForward = Common & {
  forwarder: string;
  body: SignedTronForwardRequest;
  swapId?: undefined;
};

export type SavedRequest = GaslessSubmission | SavedTronForward;

/** The asset and fee that the request was signed for. A run that resumes it must use the same ones. */
export const savedTermsOf = ({ asset, body, recipientAmount }: GaslessSubmission) => ({
  asset,
  fee: BigInt(body.forward_request.amount) - BigInt(recipientAmount),
});

/** What identifies a payment across attempts. The relay's fee isn't part of it, since it may change in between. */
type RelayedPayment = {
  to: string;
  /** The token's contract. Not needed on Tron, where the relay only sends USDT. */
  contract?: string;
  /** Without the fee. */
  amount: bigint;
  buyOrderId?: string;
  swapId?: string;
};

/** The terms of the transfer relay's saved request, if it makes exactly this payment. */
export function termsOfTransferFor(saved: GaslessSubmission | null, payment: RelayedPayment) {
  const { to, tokenAddress } = saved?.body.forward_request ?? {};
  const isMatch =
    isSameAddress(to, payment.to) &&
    isSameAddress(tokenAddress, payment.contract) &&
    saved?.recipientAmount === String(payment.amount) &&
    saved.buyOrderId === payment.buyOrderId &&
    saved.swapId === payment.swapId;
  return isMatch ? savedTermsOf(saved) : undefined;
}

/** The fee of the Tron relay's saved request, if it makes exactly this payment. */
export function termsOfTronForwardFor(saved: SavedTronForward | null, payment: RelayedPayment) {
  const isMatch =
    saved?.body.request.to === payment.to &&
    saved.recipientAmount === String(payment.amount) &&
    saved.buyOrderId === payment.buyOrderId;
  return isMatch ? { fee: BigInt(saved.body.request.fee) } : undefined;
}

/** An order recognizes its request by these two, whichever relay the request is for. */
export function senderAndNonceOf({ body }: SavedRequest): { sender: string; nonce: string } {
  const { from, nonce } = "request" in body ? body.request : body.forward_request;
  return { sender: from, nonce: String(nonce) };
}
