// Carries out what the user decided about a request. None of this depends on a screen, so a transaction that is being
// sent gets finished even if its card has closed.
import { messageOf } from "@/base/errors/messageOf";
import { i18n } from "@/i18n/i18n";
import { problemOf } from "@/layer2/send/paymentFailure";
import type { TransferOutcome } from "@/otherassets/kept/runTransfer";
import { unsettledTransfers } from "@/otherassets/kept/useUnsettledTransferStore";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { type ResolvedChain, resolveChain } from "../chains";
import type { SessionRequest } from "../kit/events";
import { walletConnectService as service } from "../walletConnectService";
import { findKeptRequest, requestStatusOf } from "./keptRequest";
import { useWalletConnectStore } from "../useWalletConnectStore";
import { payRequest, signTransaction } from "./payRequest";
import { chainIdOf, type ParsedRequest, SEND_METHOD, signerOf } from "./parseRequest";
import { showDappToast } from "./showDappToast";
import { maxFeeOf } from "./transaction";

const dropRequest = (request: SessionRequest) =>
  useWalletConnectStore.getState().dropRequests(({ id }) => id === request.id);

/**
 * Sends the DApp the payment's hash. If the relay can't be reached, the service retries by itself, so the user doesn't
 * have to do anything.
 */
function respondWithHash(request: SessionRequest, hash: string): void {
  dropRequest(request);
  service
    .respondRequest(request.topic, request.id, hash)
    .catch((error: unknown) =>
      console.warn("[WalletConnect] The response hasn't reached the relay yet:", messageOf(error)),
    );
}

const notifyUnknownOutcome = () =>
  showDappToast("info", i18n.t("wallet:sendProgress.receiptUnknownDescription"));

function notifyIfUnknown(request: SessionRequest): void {
  const kept = findKeptRequest(request);
  if (kept && !kept.isSent) notifyUnknownOutcome();
}

/**
 * Rejects a request, unless it may have been paid. In that case, the DApp gets the transaction's hash and can look it
 * up.
 */
export function closeRequest(request: SessionRequest): void {
  const kept = findKeptRequest(request);
  if (kept) {
    respondWithHash(request, kept.id);
    notifyIfUnknown(request);
    return;
  }
  service.rejectRequest(request.topic, request.id).catch((error: unknown) => {
    console.warn("[WalletConnect] The rejection hasn't reached the relay yet:", messageOf(error));
    // The user is done with this request, even if the service isn't running anymore.
    dropRequest(request);
  });
}

/**
 * Closes the card after the user has confirmed the request. A signature that is waiting for the relay is still sent,
 * and the user is told the result. One that isn't finished yet is never sent. A payment can't be dismissed.
 */
export function dismissBusyRequest(request: SessionRequest): void {
  if (service.isAnswering(request)) dropRequest(request);
  else if (request.params.request.method !== SEND_METHOD) closeRequest(request);
}

function fail(request: SessionRequest, reason: string): void {
  console.error("[WalletConnect] Request failed:", reason);
  showDappToast("error", i18n.t("dappConnection:sessionRequest.requestFailed"), reason);
  closeRequest(request);
}

/**
 * Whether the request has ended or was already answered. Without a client this is false, but then the response can't be
 * sent anyway.
 */
const isOver = (request: SessionRequest) => service.client !== null && !service.isAwaited(request);

/**
 * Reports success only once the relay has the signature, since it's useless before the DApp gets it. Rejects if the
 * relay doesn't accept it.
 */
async function respondWithSignature(request: SessionRequest, signature: string): Promise<void> {
  if (isOver(request)) return;
  await service.respondRequest(request.topic, request.id, signature);
  showDappToast("success", i18n.t("dappConnection:sessionRequest.signedSuccessfully"));
}

const errorTextOf = (outcome: Exclude<TransferOutcome, { kind: "sent" }>): string => {
  const { reason } = problemOf(outcome, false);
  return "key" in reason ? i18n.t(reason.key) : reason.message;
};

/** Returns true if the outcome is unknown. The request then stays open, unless the DApp has stopped waiting. */
function settle(request: SessionRequest, outcome: TransferOutcome): boolean {
  if (outcome.kind === "sent") {
    console.log("[WalletConnect] Transaction hash:", outcome.id);
    showDappToast("success", i18n.t("dappConnection:sessionRequest.transactionSent"));
    respondWithHash(request, outcome.id);
    return false;
  }
  if (outcome.kind === "failed" && outcome.error.reason === "failedInBlock") {
    // Keeps the record, so that the request isn't offered again if the response is lost.
    unsettledTransfers.put({ ...outcome.transfer, isSent: true });
    showDappToast(
      "error",
      i18n.t("dappConnection:sessionRequest.requestFailed"),
      errorTextOf(outcome),
    );
    respondWithHash(request, outcome.id);
    return false;
  }
  const isUnknown =
    outcome.kind === "unknown" || (outcome.kind === "stopped" && !!outcome.transfer);
  if (!isUnknown) fail(request, errorTextOf(outcome));
  else if (!service.isAwaited(request)) notifyUnknownOutcome();
  return isUnknown;
}

const sessionOf = ({ topic }: SessionRequest) =>
  useWalletConnectStore.getState().activeSessions.find((session) => session.topic === topic);

async function signOrPay(
  request: SessionRequest,
  parsed: Exclude<ParsedRequest, { kind: "unreadable" }>,
  resolved: ResolvedChain,
): Promise<void> {
  const account = evmAccountOf(resolved.privateKey);
  switch (parsed.kind) {
    case "message":
      return respondWithSignature(
        request,
        await account.signMessage({ message: { raw: parsed.bytes } }),
      );
    case "typedData":
      return respondWithSignature(request, await account.signTypedData(parsed.data));
    case "transaction": {
      // Without a maximum fee that the user has seen, only a transaction that was signed earlier may be sent.
      if (maxFeeOf(parsed.terms) === undefined && !findKeptRequest(request)) return undefined;
      if (!parsed.needsBroadcast) {
        const { serialized } = await signTransaction(parsed.terms, resolved);
        return respondWithSignature(request, serialized);
      }
      const [transaction] = request.params.request.params as unknown[];
      console.log("[WalletConnect] eth_sendTransaction params:", JSON.stringify(transaction));
      const check = () => {
        if (!service.isAwaited(request))
          throw new Error(
            "The DApp is no longer waiting for this transaction. If you still want to send it, start again in the DApp.",
          );
      };
      const outcome = await payRequest(request, parsed.terms, resolved, check);
      settle(request, outcome);
    }
  }
}

/**
 * Call this after the passcode prompt, if there is one. The request may have ended in the meantime, or the account may
 * have changed.
 */
export async function executeRequest(
  request: SessionRequest,
  parsed: ParsedRequest,
): Promise<void> {
  if (isOver(request)) return undefined;
  const resolved = resolveChain(chainIdOf(request));
  if (!resolved) {
    showDappToast("error", i18n.t("dappConnection:sessionRequest.unsupportedChain"));
    return closeRequest(request);
  }
  if (parsed.kind === "unreadable") return fail(request, parsed.reason);
  const { address } = evmAccountOf(resolved.privateKey);
  const signer = signerOf(parsed, sessionOf(request), address);
  if (signer.is === "another") return undefined;
  if (signer.is === "outsider") return fail(request, i18n.t("own:connect.outsider"));
  const { method } = request.params.request;
  console.log("[WalletConnect] Processing", method, "on chain", resolved.chain.id);
  try {
    await signOrPay(request, parsed, resolved);
  } catch (error) {
    fail(request, messageOf(error).split("\n")[0]!);
  }
  return undefined;
}

/** After a restart, unanswered requests arrive again. One that was already sent must not be offered as new. */
async function receiveRequest(request: SessionRequest): Promise<void> {
  const status = await requestStatusOf(request).catch(() => ({ is: "unknown" }) as const);
  if (status.is === "sent") respondWithHash(request, status.hash);
  else if (status.is === "dead") await service.rejectRequest(request.topic, request.id);
  else if (service.isAwaited(request)) useWalletConnectStore.getState().addRequest(request);
  // The request ended while the chain was being checked.
  else notifyIfUnknown(request);
}

/** Starts the service if it isn't running. Pairing has to wait for this. */
export function startWalletConnect(): Promise<void> {
  service.requestHandler = { onRequest: receiveRequest, onGone: notifyIfUnknown };
  return service.init();
}

export async function pairWithDapp(uri: string): Promise<void> {
  await startWalletConnect();
  await service.pair(uri);
}
