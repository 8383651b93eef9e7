// Why a transaction on the layer-2 chain has failed, in words for its user.
import { type Abi, BaseError, ContractFunctionRevertedError, getContractError } from "viem";
import { HttpError } from "@/base/http/httpError";
import { i18n } from "@/i18n/i18n";
import type { TextKey } from "@/i18n/keys";
import { rpcErrorIn } from "@/otherassets/chains/evm/evmNodeErrors";
import { BroadcastError } from "@/otherassets/chains/keptBroadcast";

export const NO_CONTRACT = "Contract addresses not configured";

/** Without a message the flow's own text says it. */
export class WriteError extends Error {
  override readonly name = "WriteError";
  /** As the contract names its refusal. */
  contractError?: string;
}

/** An earlier step has no outcome yet: nothing has been signed. */
export class PreviousStepPendingError extends Error {
  override readonly name = "PreviousStepPendingError";
  readonly messageKey = "otherAssets:send.previousTransferPendingHint";
}

/** It may succeed yet; its outcome shows by itself. */
export class OutcomePendingError extends Error {
  override readonly name = "OutcomePendingError";
  readonly messageKey = "wallet:send.transactionStillUnderProcessing";

  /** `later`: whether the whole flow has succeeded with it, once that is known. */
  constructor(readonly later: Promise<boolean>) {
    super();
  }
}

type Call = { abi: Abi; functionName: string; args?: readonly unknown[] };

function revertOf(error: unknown, call?: Call): ContractFunctionRevertedError | undefined {
  if (!call || !(error instanceof BaseError)) return undefined;
  const known = getContractError(error, { args: [], ...call });
  const revert = known.walk((one) => one instanceof ContractFunctionRevertedError);
  return revert instanceof ContractFunctionRevertedError ? revert : undefined;
}

/** The contract's own reason, or the name of its error; never the data of the call. */
function revertText({ reason, data, shortMessage }: ContractFunctionRevertedError): string {
  const text = shortMessage.replace(/\s*\n\s*/g, " ");
  return !reason && data ? `${text} ${data.errorName}()` : text;
}

const causes = (error: unknown): Error[] =>
  error instanceof Error ? [error, ...causes(error.cause)] : [];

function messageIn(error: unknown, call?: Call): string {
  const all = causes(error);
  const own = all.find((one) => "messageKey" in one) as { messageKey: TextKey } | undefined;
  if (own) return i18n.t(own.messageKey);
  const broadcast = all.find((one) => one instanceof BroadcastError);
  // Of a transaction that is dead or lost the node has said nothing about the matter itself.
  if (broadcast) return broadcast.reason === "rejected" ? (broadcast.detail ?? "") : "";
  if (all.some((one) => one instanceof HttpError)) {
    return i18n.t("wallet:sendProgress.networkTimeout");
  }
  const revert = revertOf(error, call);
  if (revert) return revertText(revert);
  const rpcError = rpcErrorIn(error);
  if (rpcError) return rpcError.message;
  return error instanceof BaseError ? error.shortMessage : (all[0]?.message ?? "");
}

export function toWriteError(error: unknown, call?: Call): WriteError {
  if (error instanceof WriteError) return error;
  const failure = new WriteError(messageIn(error, call), { cause: error });
  failure.contractError = revertOf(error, call)?.data?.errorName;
  return failure;
}
