// Sends transfers that the wallet broadcasts itself, with the fee paid in the network's coin.
import { format } from "date-fns/format";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { isEvmNetwork } from "@/base/config/otherAssets";
import { messageOf } from "@/base/errors/messageOf";
import { isChunkLoadError } from "@/base/errors/isChunkLoadError";
import { isTimeoutError } from "@/base/errors/connectionErrors";
import { handleLog, initLogValue } from "@/base/log/handleLog";
import type { KeyedText } from "@/i18n/keys";
import { chainModuleOf } from "../../chainModules";
import { classifyEvmError, EVM_ERROR_KEY, evmErrorLogDetail } from "../../chains/evm/evmErrors";
import { is429Error } from "../../chains/request";
import { isEarlierPayment } from "../../kept/earlierPayment";
import { PreviousTransferPendingError, TransferNotSavedError } from "../../kept/keptTransfer";
import { runTransfer, type SentTransfer } from "../../kept/runTransfer";
import {
  FeeIncreasedError,
  type PlannedTransfer,
  type TransferFee,
  TransferBlockedError,
} from "../../transfers/plannedTransfer";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { OrderHandler } from "./orderHandler";
import { findRelayAttempt, attemptAfterError } from "./previousAttempt";
import {
  FAILED,
  type SendResult,
  PENDING_HINT,
  type MessageText,
  type ShowStage,
} from "./sendResult";
import { unknownOutcomeText, broadcastErrorText } from "./broadcastErrorText";
import { directSendKey } from "./sendKey";

type DirectPayment = {
  params: OtherAssetsSendSummaryParams;
  transfer: PlannedTransfer;
  privateKey: string | undefined;
  /** The fee that the user confirmed. May be undefined if they're continuing an earlier attempt. */
  shown: TransferFee | undefined;
  /** Why a new transfer can't be signed, or undefined if it can. One that's already signed is sent again anyway. */
  problem: () => KeyedText | undefined;
  /** The sender's balance of the network's coin. */
  coinBalance: bigint;
  onStage: ShowStage;
  onFee: (fee: TransferFee) => void;
  /** Set if the transfer pays an order. */
  order?: OrderHandler;
  /** Saves the payment in the history as soon as it's sent, before anything else can fail. */
  record: (result: SendResult & { kind: "sent" }) => unknown;
};

const isEvm = ({ asset }: PlannedTransfer) => isEvmNetwork(asset.network);

/**
 * Whether a Tron payment has timed out, or its relay request has expired. The user is told that the network may be
 * unstable.
 */
export const isTronPaymentUnstableNetworkError = (error: unknown): boolean => {
  const { name, code } = fieldsOf(error);
  const message = messageOf(error);
  // Tron's library wraps some errors, and only keeps their messages.
  const isTimeout = /timeout of \d+ms exceeded|no response within \d+ ms/i.test(message);
  if (isTimeout || isTimeoutError(error)) return true;
  return (
    name === "TronGaslessExecutionError" &&
    (code === "POLLING_TIMEOUT" || code === "EXPIRED" || /expired/i.test(message))
  );
};

/** For errors that leave the payment unpaid. */
export function failureResult(error: unknown, transfer: PlannedTransfer): SendResult {
  const because = (text: MessageText, more = {}): SendResult => ({ kind: "failed", text, ...more });
  if (isChunkLoadError(error)) return { kind: "notBegun" };
  if (error instanceof FeeIncreasedError) return { kind: "feeRisen" };
  if (error instanceof TransferBlockedError) return because(error.text);
  if (error instanceof PreviousTransferPendingError) return because(PENDING_HINT);
  if (error instanceof TransferNotSavedError) return because({ key: error.messageKey });
  if (messageOf(error) === "GASLESS_SUBMISSION_BUSY") return because(PENDING_HINT);
  if (is429Error(error)) {
    return because({ key: "otherAssets:send.transferGaslessErrors.rateLimited" });
  }
  if (transfer.asset.network === "tron" && isTronPaymentUnstableNetworkError(error)) {
    const text = { key: "otherAssets:send.transactionFailedUnstableNetwork" } as const;
    return because(text, { isToastWhole: true, isUnstable: true });
  }
  if (isEvm(transfer)) return because({ key: EVM_ERROR_KEY[classifyEvmError(error)] });
  return because(messageOf(error) || FAILED);
}

/** For errors that stop this attempt while an earlier one may still go through. */
export function unknownOutcome(error: unknown, transfer: PlannedTransfer): SendResult {
  const result = failureResult(error, transfer);
  return { kind: "unknown", text: result.kind === "failed" ? result.text : undefined };
}

function logFailure({ asset, networkMode }: PlannedTransfer, error: unknown) {
  void handleLog.error(format(new Date(), "dd-MM-yyyy"), {
    ...initLogValue,
    url: "evm:sendFailed",
    payload: { network: asset.network, kind: classifyEvmError(error) },
    error: evmErrorLogDetail(error),
    networkMode,
  });
}

function sentResultOf({ id, fee, transfer }: SentTransfer): SendResult & { kind: "sent" } {
  const { expiration, lastValidBlockHeight, outpoints, earlier = [] } = transfer;
  const others = [transfer, ...earlier].filter((one) => one.id !== id);
  return {
    kind: "sent",
    txHash: id,
    fee: BigInt(fee),
    isFeeInToken: false,
    tronExpiration: expiration,
    solanaLastValidBlockHeight: lastValidBlockHeight,
    outpoints,
    earlier: others.length > 0 ? others.map((one) => ({ id: one.id, fee: one.fee })) : undefined,
  };
}

export async function sendDirectly(payment: DirectPayment): Promise<SendResult> {
  const { params, transfer, privateKey, shown, coinBalance, onStage, order } = payment;
  const { buyOrderId, isResumed } = params;
  const { networkMode, asset, from: address } = transfer;

  const earlier = await findRelayAttempt(transfer, buyOrderId).catch(attemptAfterError);
  if (earlier === "notBegun") return { kind: "notBegun" };
  if (earlier === "unknown") return { kind: "previousPending", text: PENDING_HINT };
  if (earlier === "paid") return { kind: "paidBefore" };

  // A payment that's more than a day old isn't the one that the user wants to make now.
  const isOlder = (sent: SentTransfer) => !isResumed && !buyOrderId && isEarlierPayment(sent);
  /** The error that the order's check threw. */
  let orderError: unknown;
  const outcome = await runTransfer({
    networkMode,
    network: asset.network,
    address,
    key: directSendKey(transfer, buyOrderId),
    isOrder: buyOrderId !== undefined,
    data: { summary: { ...params, isResumed: undefined } },
    sign: async (terms) => {
      const problem = payment.problem();
      if (problem) throw new TransferBlockedError(problem);
      if (!shown) throw new TransferBlockedError({ key: "otherAssets:send.feeUnavailable" });
      if (!privateKey)
        throw new TransferBlockedError({ key: "otherAssets:send.accountUnavailable" });
      const network = await chainModuleOf(asset.network).transfers();
      return network.sign(transfer, {
        privateKey,
        terms,
        shown,
        coinBalance,
        onFee(fee) {
          payment.onFee(fee);
          onStage({ step: 1 });
        },
      });
    },
    check: async (id) => {
      try {
        await order?.checkTransfer(id);
      } catch (error) {
        orderError = error;
        throw error;
      }
      onStage({ step: 2 });
    },
    onPaid: (sent) => (isOlder(sent) ? undefined : payment.record(sentResultOf(sent))),
  });

  switch (outcome.kind) {
    case "sent":
      return isOlder(outcome) ? { kind: "paidBefore" } : sentResultOf(outcome);
    case "unknown":
      if (isEvm(transfer) && outcome.error) {
        logFailure(transfer, outcome.error.cause ?? outcome.error);
      }
      return { kind: "unknown", text: unknownOutcomeText(outcome.error, outcome.transfer) };
    case "failed": {
      const { error, transfer: kept } = outcome;
      await order?.onTransferFailed();
      if (isEvm(transfer)) logFailure(transfer, error.cause ?? error);
      const text = broadcastErrorText(error, kept);
      return { kind: "failed", text, isFinal: error.reason === "nonceConflict" };
    }
    case "stopped": {
      if (isEvm(transfer)) logFailure(transfer, outcome.error);
      const result = failureResult(outcome.error, transfer);
      // An earlier run may have sent the payment. If the user were told that it failed, they might pay another way.
      const mayBePaid =
        outcome.transfer && (result.kind === "failed" || outcome.error === orderError);
      return mayBePaid ? unknownOutcome(outcome.error, transfer) : result;
    }
  }
}
