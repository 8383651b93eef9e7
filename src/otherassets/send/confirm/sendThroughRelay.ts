// A relay brings the transfer to the chain and takes its fee in the token.
import { messageOf } from "@/base/failures/messageOf";
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { isTimeoutError } from "@/base/failures/timeout";
import { FirstRelayError, sendThroughFirstRelay } from "../../relays/first/firstRelayTransfer";
import { createTransferRun } from "../../relays/jobs/createTransferRun";
import {
  type GaslessSubmission,
  type SavedRequest,
  termsOfTransferFor,
} from "../../relays/saved/savedRequest";
import { readSoundTransfer, transferSubmissionKey } from "../../relays/saved/transferKey";
import { TermsChanged } from "../../relays/termsChanged";
import { isLongPast } from "../../kept/earlierPayment";
import { TransferNotSaved } from "../../kept/keptTransfer";
import {
  isTransferUnclear,
  mapTransferGaslessError,
  PreviousTransferOpen,
  transferGaslessErrorTranslationKey,
} from "../../relays/transfer/errors";
import { readPresentFee } from "../../relays/transfer/executeTransferGasless";
import { hasTransferPaid, lookUpTransfer } from "../../relays/transfer/savedTransfer";
import type { TransferGaslessAsset } from "../../relays/transfer/transferRecords";
import {
  executeTronGaslessSend,
  type TronGaslessResult,
  TronGaslessExecutionError,
} from "../../relays/tron/executeTronGaslessSend";
import { hasForwardPaid } from "../../relays/tron/savedForward";
import { TronGaslessApiError } from "../../relays/tron/tronRelay";
import type { TronGaslessContracts } from "../../relays/tron/tronRules";
import { type PlannedTransfer, TransferRefused } from "../../transfers/plannedTransfer";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { OrderOwner } from "./orderOwner";
import { findDirectTry, unlessMissing } from "./otherMethod";
import type { HasPaid } from "./paidElsewhere";
import { type PaymentEnd, PENDING_HINT, type ShowStage } from "./paymentEnd";
import { failureEnd, unknownOutcome } from "./sendDirectly";

export type RelayPayment = {
  params: OtherAssetsSendSummaryParams;
  transfer: PlannedTransfer;
  privateKey: string;
  /** As the user has confirmed it, in the token's base units. */
  fee: bigint;
  onStage: ShowStage;
  /** Of the order that it pays. */
  order?: OrderOwner;
  /** Ends when the payment is in the history: what else tells of it is kept until then. */
  record: (end: PaymentEnd) => Promise<void>;
};

/** The order has refused a request that an earlier run has left: what became of that one is as open as before. */
class StaysOpen extends Error {
  constructor(readonly refusal: unknown) {
    super("The order refuses a request that may still be carried out");
  }
}

/** `hasPaid`: of a request that an earlier run has left. */
async function demandOrder({ order }: RelayPayment, request: SavedRequest, hasPaid?: HasPaid) {
  try {
    await order?.checkRequest(request, hasPaid);
  } catch (error) {
    throw hasPaid ? new StaysOpen(error) : error;
  }
}

/** What the order's owner has said, if it was he who has stopped the payment. */
function orderRefusal(error: unknown, { transfer }: RelayPayment): PaymentEnd | undefined {
  if (error instanceof StaysOpen) return unknownOutcome(error.refusal, transfer);
  const isIts = error instanceof TransferRefused || error instanceof TransferNotSaved;
  return isIts ? failureEnd(error, transfer) : undefined;
}

const sent = (txHash: string, fee: bigint): PaymentEnd => ({
  kind: "sent",
  txHash,
  fee,
  isFeeInToken: true,
});

/** The deadline of a request says how old it is: one of long ago has paid another transfer. */
function endOfPaid(
  { isResumed, buyOrderId }: OtherAssetsSendSummaryParams,
  { txHash, fee, deadline }: { txHash: string; fee: bigint; deadline: number },
): PaymentEnd {
  const isOlder = !isResumed && !buyOrderId && isLongPast(deadline * 1000);
  return isOlder ? { kind: "paidBefore" } : sent(txHash, fee);
}

/** Whether the same payment was signed for a direct transfer; undefined when it wasn't. */
async function directTryEnd(payment: RelayPayment): Promise<PaymentEnd | undefined> {
  const { transfer, params, order } = payment;
  const earlier = await findDirectTry(transfer, params.buyOrderId, order).catch(unlessMissing);
  if (earlier === "notBegun") return { kind: "notBegun" };
  if (earlier === "open") return { kind: "refused", text: PENDING_HINT };
  return earlier === "paid" ? { kind: "paidBefore" } : undefined;
}

type TransferRelayPayment = RelayPayment & {
  account: string;
  /** The request of an earlier try, with which the user goes on. */
  resumes?: GaslessSubmission;
  asset: TransferGaslessAsset;
  nativeSymbol: string;
  /** The relay has the transfer: the screen follows this one from now on. */
  onSubmitted: (transferId: string) => void;
};

function transferRelayFailure(
  error: unknown,
  { reached: { isPrepared, isAdmitted }, forgetJob }: ReturnType<typeof createTransferRun>,
  { native, token }: { native: string; token: string },
): PaymentEnd {
  const message = messageOf(error);
  // What another run works on may be this very payment.
  if (error instanceof PreviousTransferOpen || message === "GASLESS_SUBMISSION_BUSY") {
    return { kind: "refused", text: PENDING_HINT };
  }
  if (isCodeMissing(error)) return { kind: "notBegun" };
  if (isTransferUnclear(message, isAdmitted)) {
    const isApproval = message === "APPROVAL_SIGNATURE_REQUIRED";
    return {
      kind: "unclear",
      text: {
        key: isApproval
          ? "otherAssets:swap.gasless.approvalRecoveryHint"
          : "otherAssets:send.transferGaslessStatusUnknown",
      },
    };
  }
  const mapped = mapTransferGaslessError(error, { transferAdmitted: isAdmitted });
  if (mapped.code === "ALREADY_EXECUTED") {
    forgetJob();
    return { kind: "paidBefore" };
  }
  if (mapped.action === "do_not_retry") return { kind: "open" };
  forgetJob();
  if (error instanceof TermsChanged) return { kind: "changed", fee: error.fee };
  const isUnsigned = !isPrepared && isTimeoutError(error);
  const key = transferGaslessErrorTranslationKey(isUnsigned ? "prepareFailed" : mapped.messageKey);
  const needsApproval = mapped.action === "needs_onchain_approve";
  const text = { key, values: { native, token } };
  return { kind: "failed", text, isToastWhole: needsApproval };
}

/** Through the transfer relay: followed by a saved job across screens and restarts. */
export async function sendThroughTransferRelay(payment: TransferRelayPayment): Promise<PaymentEnd> {
  const { account, params, transfer, privateKey, fee, onStage } = payment;
  const { networkMode, from, to, amount } = transfer;
  const { network, assetSymbol, buyOrderId, transferGaslessPath } = params;
  const direct = await directTryEnd(payment);
  if (direct) return direct;

  const run = createTransferRun(account);
  let asset = payment.asset;
  let onlyResumes = false;
  try {
    const saved = await readSoundTransfer(transferSubmissionKey(networkMode, network, from));
    const terms = termsOfTransferFor(saved, { ...transfer, buyOrderId });
    if (terms) {
      if (terms.fee !== fee) return { kind: "changed", fee: terms.fee };
      asset = terms.asset;
      onlyResumes = true;
    } else if (payment.resumes) {
      // Whoever follows the relay's transfers has settled it since it was shown.
      const { state } = await lookUpTransfer(payment.resumes);
      return state === "unpaid"
        ? { kind: "changed", fee: await readPresentFee(networkMode, asset) }
        : { kind: "paidBefore" };
    }
    const endOf = (txHash: string, deadline: number) =>
      endOfPaid(params, { txHash, fee, deadline });
    const { txHash, deadline } = await run.pay({
      transfer: {
        networkMode,
        network,
        privateKey,
        fromAddress: from,
        recipient: to,
        recipientAmount: amount,
        feeAmount: fee,
        asset,
        includeSponsoredApprove: transferGaslessPath === "first",
        onlyResumes,
        buyOrderId,
        resumeParams: { ...params, isResumed: undefined },
      },
      assetSymbol,
      amount: params.amount,
      onStage,
      check: (request, isRepeated) =>
        demandOrder(payment, request, isRepeated ? () => hasTransferPaid(request) : undefined),
      onSubmitted: payment.onSubmitted,
      onPaid: (...paid) =>
        payment.record(endOf(...paid)).then(
          () => true,
          () => false,
        ),
    });
    return endOf(txHash, deadline);
  } catch (error) {
    const refusal = orderRefusal(error, payment);
    if (refusal) return refusal;
    const symbols = { native: payment.nativeSymbol, token: assetSymbol };
    const end = transferRelayFailure(error, run, symbols);
    if (end.kind !== "failed" || !onlyResumes) return end;
    // The earlier request is over: from here on the user reads what a new one costs.
    const present = await readPresentFee(networkMode, payment.asset).catch(() => undefined);
    return { ...end, fee: present };
  }
}

const TRON_ENDS: Partial<Record<string, PaymentEnd>> = {
  OUTCOME_OPEN: { kind: "open" },
  ALREADY_EXECUTED: { kind: "paidBefore" },
  PREVIOUS_PENDING: { kind: "failed", text: PENDING_HINT },
  INSUFFICIENT_ALLOWANCE: {
    kind: "failed",
    text: { key: "otherAssets:swap.gasless.errors.approvalRequired", values: { token: "USDT" } },
    isToastWhole: true,
  },
  INSUFFICIENT_BALANCE: {
    kind: "failed",
    text: { key: "common:amountPlusGasExceedsBalance" },
    isSticky: true,
  },
};
/** The relay still works on another request of the sender. */
const TRON_BUSY = 10_003;

/** USDT on Tron. */
export async function sendThroughTronRelay(
  payment: RelayPayment & { contracts: TronGaslessContracts },
): Promise<PaymentEnd> {
  const { params, transfer, privateKey, contracts, onStage } = payment;
  const direct = await directTryEnd(payment);
  if (direct) return direct;
  const PHASES = {
    checking: { step: 0 },
    approving: { step: 0, approving: true, preparingGasSubsidy: true },
    signing: { step: 1 },
    submitting: { step: 2 },
    polling: { step: 2, verifyingOnChain: true },
  };
  const endOf = ({ txId, fee, deadline }: TronGaslessResult) =>
    endOfPaid(params, { txHash: txId, fee: BigInt(fee), deadline });
  try {
    const paid = await executeTronGaslessSend({
      networkMode: transfer.networkMode,
      privateKey,
      from: transfer.from,
      to: transfer.to,
      recipientAmount: String(transfer.amount),
      fee: payment.fee,
      contracts,
      buyOrderId: params.buyOrderId,
      resumeParams: { ...params, isResumed: undefined },
      onPhase: (phase) => onStage(PHASES[phase]),
      onStatus: ({ operation }) =>
        onStage(
          operation === "approve"
            ? { step: 0, approving: true }
            : { step: 2, verifyingOnChain: true },
        ),
      onPrepared: (request, isRepeated) =>
        demandOrder(payment, request, isRepeated ? () => hasForwardPaid(request) : undefined),
      onPaid: (paid) => payment.record(endOf(paid)),
    });
    return endOf(paid);
  } catch (error) {
    const refusal = orderRefusal(error, payment);
    if (refusal) return refusal;
    const end = error instanceof TronGaslessExecutionError ? TRON_ENDS[error.code] : undefined;
    if (end) return end;
    if (error instanceof TermsChanged) return { kind: "changed", fee: error.fee };
    if (error instanceof TronGaslessApiError && error.code === TRON_BUSY) {
      return { kind: "failed", text: PENDING_HINT };
    }
    const failure = failureEnd(error, transfer);
    const isKnown = failure.kind !== "failed" || typeof failure.text !== "string";
    return isKnown
      ? failure
      : { kind: "failed", text: { key: "otherAssets:send.transactionFailed" } };
  }
}

const FIRST_ENDS: Record<FirstRelayError["code"], PaymentEnd> = {
  OUTCOME_OPEN: { kind: "open" },
  ALREADY_EXECUTED: { kind: "paidBefore" },
  RELAY_UNAVAILABLE: {
    kind: "failed",
    text: { key: "otherAssets:send.transferGaslessErrors.relayerUnavailable" },
  },
};

/** Through the relay of the first generation. */
export async function sendThroughFirst(
  payment: RelayPayment & { relayContractAddress: string; supportsPermit: boolean },
): Promise<PaymentEnd> {
  const { transfer, privateKey, fee, onStage } = payment;
  const { networkMode, asset, contract, from, to, amount } = transfer;
  const direct = await directTryEnd(payment);
  if (direct) return direct;
  onStage({ step: 1 });
  try {
    const { hash } = await sendThroughFirstRelay({
      networkMode,
      network: asset.network,
      from,
      to,
      token: contract!,
      recipientAmount: amount,
      fee,
      privateKey,
      relayContractAddress: payment.relayContractAddress,
      supportsPermit: payment.supportsPermit,
      onPrepared: () => onStage({ step: 2 }),
      onPaid: (txHash) => payment.record(sent(txHash, fee)),
    });
    return sent(hash, fee);
  } catch (error) {
    if (error instanceof TermsChanged) return { kind: "changed", fee: error.fee };
    if (error instanceof FirstRelayError) return FIRST_ENDS[error.code];
    return failureEnd(error, transfer);
  }
}
