// The same payment by the other method would pay twice: before a token is sent directly, the relays' saved requests are
// looked up, and before it goes through a relay, the kept direct transfer.
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { lookAtTransfer, removeKeptTransfer } from "../../kept/runTransfer";
import type { RequestEnd } from "../../relays/saved/requestOutcome";
import {
  type SavedRequest,
  termsOfTransferFor,
  termsOfTronForwardFor,
} from "../../relays/saved/savedRequest";
import { readSoundTransfer, transferSubmissionKey } from "../../relays/saved/transferKey";
import type { PlannedTransfer } from "../../transfers/plannedTransfer";
import type { OrderOwner } from "./orderOwner";
import { directSendKey } from "./sendKey";

/** "open" also when nobody can tell. */
type EarlierTry = "none" | "open" | "paid";

/** A try of which nobody can tell counts as open. */
export const unlessMissing = (error: unknown) => (isCodeMissing(error) ? "notBegun" : "open");

/** Whether this payment was signed for a direct transfer before. One that can never pay any more is forgotten. */
export async function findDirectTry(
  transfer: PlannedTransfer,
  buyOrderId: string | undefined,
  order: OrderOwner | undefined,
): Promise<EarlierTry> {
  const { networkMode, asset, from: address } = transfer;
  const key = directSendKey(transfer, buyOrderId);
  const place = { networkMode, network: asset.network, address, key };
  const seen = await lookAtTransfer(place);
  if (!seen) return "none";
  const { finding, transfer: kept } = seen;
  if (finding.state === "notFound" || finding.state === "noAnswer") return "open";
  const isPaid = finding.state === "known";
  if (!isPaid || !kept.isOrder) await removeKeptTransfer(place, kept.id);
  if (!isPaid) await order?.onTransferRefused();
  return isPaid ? "paid" : "none";
}

async function findTransferRelayTry(
  transfer: PlannedTransfer,
  buyOrderId: string | undefined,
): Promise<EarlierTry> {
  const { networkMode, asset, from } = transfer;
  const { lookUpTransfer } = await import("../../relays/transfer/savedTransfer");
  const { endJobOf } = await import("../../relays/jobs/endTransferJob");
  const key = transferSubmissionKey(networkMode, asset.network, from);
  const saved = await readSoundTransfer(key);
  if (!saved || !termsOfTransferFor(saved, { ...transfer, buyOrderId })) return "none";
  const end = await lookUpTransfer(saved);
  if (end.state === "open") return "open";
  await forget(key, saved, end);
  await endJobOf(saved, end);
  return end.state === "paid" ? "paid" : "none";
}

async function findTronRelayTry(
  transfer: PlannedTransfer,
  buyOrderId: string | undefined,
): Promise<EarlierTry> {
  const { lookUpTronForward, tronForwardKey } = await import("../../relays/tron/savedForward");
  const { readGaslessSubmission, SavedRequestUnavailable } =
    await import("../../relays/saved/submissionStore");
  const key = tronForwardKey(transfer.networkMode, transfer.from);
  const saved = await readGaslessSubmission(key).catch((error: unknown) => {
    if (error instanceof SavedRequestUnavailable) return null;
    throw error;
  });
  if (!saved || !termsOfTronForwardFor(saved, { ...transfer, buyOrderId })) return "none";
  const end = await lookUpTronForward(saved);
  if (end.state === "open") return "open";
  await forget(key, saved, end);
  return end.state === "paid" ? "paid" : "none";
}

/** An order's request that has paid stays, as the answer to its next try. */
async function forget(key: string, saved: SavedRequest, end: RequestEnd) {
  if (end.state === "paid" && saved.buyOrderId) return;
  const { removeEndedRequest } = await import("../../relays/saved/removeEndedRequest");
  await removeEndedRequest(key, saved, end);
}

async function findFirstRelayTry({
  networkMode,
  asset,
  contract,
  from,
  to,
  amount: recipientAmount,
}: PlannedTransfer): Promise<EarlierTry> {
  const { firstRelayKey, lookUpFirstRelayRequest, readFirstRelayRequest } =
    await import("../../relays/first/firstRelayTransfer");
  const { removeGaslessSubmission } = await import("../../relays/saved/submissionStore");
  const payment = {
    networkMode,
    network: asset.network,
    from,
    to,
    token: contract!,
    recipientAmount,
  };
  const saved = await readFirstRelayRequest(payment);
  if (!saved) return "none";
  const { state } = await lookUpFirstRelayRequest(payment, saved);
  if (state === "open") return "open";
  await removeGaslessSubmission(firstRelayKey(payment));
  return state === "paid" ? "paid" : "none";
}

/** Whether this payment was signed for a relay before. */
export async function findRelayTry(
  transfer: PlannedTransfer,
  buyOrderId: string | undefined,
): Promise<EarlierTry> {
  if (!transfer.contract) return "none";
  if (transfer.asset.network === "tron") return findTronRelayTry(transfer, buyOrderId);
  const first = await findTransferRelayTry(transfer, buyOrderId);
  return first === "none" && !buyOrderId ? findFirstRelayTry(transfer) : first;
}
