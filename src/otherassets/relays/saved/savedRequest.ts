import { isSameAddress } from "@/base/addresses/evmAddress";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { OtherAssetsSendSummaryParams } from "../../send/sendSummaryParams";
import type { TransferGaslessAsset, TransferGaslessSubmitBody } from "../transfer/transferRecords";
import type { SignedTronForwardRequest } from "../tron/tronRecords";

type Common = {
  /** The relay's address when the request was made. */
  origin: string;
  networkMode: string;
  network: OtherAssetsNetwork;
  /** In base units, without the fee. */
  recipientAmount: string;
  /** The order that it pays. */
  buyOrderId?: string;
  /** Reopen the summary that has started it. */
  resumeParams?: OtherAssetsSendSummaryParams;
};

/** A transfer for the transfer relay. */
export type GaslessSubmission = Common & {
  /** As it was when the request was signed. */
  asset: TransferGaslessAsset;
  idempotencyKey: string;
  body: TransferGaslessSubmitBody;
  /** The swap order whose deposit it is. */
  swapId?: string;
  /** Known once the relay has taken it. */
  transferId?: string;
};

/** A transfer for the Tron relay. */
export type SavedTronForward = Common & {
  forwarder: string;
  body: SignedTronForwardRequest;
  swapId?: undefined;
};

export type SavedRequest = GaslessSubmission | SavedTronForward;

/** What it was signed for. Whoever goes on with it takes the same. */
export const savedTermsOf = ({ asset, body, recipientAmount }: GaslessSubmission) => ({
  asset,
  fee: BigInt(body.forward_request.amount) - BigInt(recipientAmount),
});

/** By what two tries are known as the same payment. The relay's fee may have changed between them. */
type RelayedPayment = {
  to: string;
  /** Of the token. On Tron there is but one. */
  contract?: string;
  /** Without the fee. */
  amount: bigint;
  buyOrderId?: string;
  swapId?: string;
};

/** What the transfer relay's request was signed for, if it pays just this. */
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

/** The same for the Tron relay. */
export function termsOfTronForwardFor(saved: SavedTronForward | null, payment: RelayedPayment) {
  const isMatch =
    saved?.body.request.to === payment.to &&
    saved.recipientAmount === String(payment.amount) &&
    saved.buyOrderId === payment.buyOrderId;
  return isMatch ? { fee: BigInt(saved.body.request.fee) } : undefined;
}

/** By both a request is known, on whichever chain. */
export function senderAndNonceOf({ body }: SavedRequest): { sender: string; nonce: string } {
  const { from, nonce } = "request" in body ? body.request : body.forward_request;
  return { sender: from, nonce: String(nonce) };
}
