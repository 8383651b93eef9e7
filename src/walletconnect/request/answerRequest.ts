// What becomes of a request once the user has pressed. Nothing here belongs to a screen: a transaction that is on its
// way ends well also when its card has gone.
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

/** The hash of what was paid. It is tried again by itself; there is nothing for the user to do. */
function respondWithHash(request: SessionRequest, hash: string): void {
  dropRequest(request);
  service
    .respondRequest(request.topic, request.id, hash)
    .catch((error: unknown) =>
      console.warn("[WalletConnect] The answer waits for the relay:", messageOf(error)),
    );
}

const notifyUnknownOutcome = () =>
  showDappToast("info", i18n.t("wallet:sendProgress.receiptUnknownDescription"));

function notifyIfUnknown(request: SessionRequest): void {
  const kept = findKeptRequest(request);
  if (kept && !kept.isSent) notifyUnknownOutcome();
}

/** Refuses a request, but for one that may have been paid: the DApp then gets its hash and can look for it. */
export function closeRequest(request: SessionRequest): void {
  const kept = findKeptRequest(request);
  if (kept) {
    respondWithHash(request, kept.id);
    notifyIfUnknown(request);
    return;
  }
  service.rejectRequest(request.topic, request.id).catch((error: unknown) => {
    console.warn("[WalletConnect] The rejection waits for the relay:", messageOf(error));
    // Also where no service runs any more, the user has done with it.
    dropRequest(request);
  });
}

/**
 * Closes the card after its press. A signature that waits for the relay reaches the DApp all the same, and what becomes
 * of it is told; one that is still being made never does. A payment can't be left.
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

/** Without a client nobody knows; what then needs one fails by itself. */
const isOver = (request: SessionRequest) => service.client !== null && !service.isAwaited(request);

/** A signature is of no use before the DApp has it. Rejects when the relay doesn't take it. */
async function respondWithSignature(request: SessionRequest, signature: string): Promise<void> {
  if (isOver(request)) return;
  await service.respondRequest(request.topic, request.id, signature);
  showDappToast("success", i18n.t("dappConnection:sessionRequest.signedSuccessfully"));
}

const errorTextOf = (outcome: Exclude<TransferOutcome, { kind: "sent" }>): string => {
  const { reason } = problemOf(outcome, false);
  return "key" in reason ? i18n.t(reason.key) : reason.message;
};

/** True when the request stays, since nobody can say yet what became of it. */
function settle(request: SessionRequest, outcome: TransferOutcome): boolean {
  if (outcome.kind === "sent") {
    console.log("[WalletConnect] Transaction hash:", outcome.id);
    showDappToast("success", i18n.t("dappConnection:sessionRequest.transactionSent"));
    respondWithHash(request, outcome.id);
    return false;
  }
  if (outcome.kind === "refused" && outcome.error.reason === "failedInBlock") {
    // Kept on, so that it is never offered again, should the answer be lost.
    unsettledTransfers.put({ ...outcome.transfer, isSent: true });
    showDappToast(
      "error",
      i18n.t("dappConnection:sessionRequest.requestFailed"),
      errorTextOf(outcome),
    );
    respondWithHash(request, outcome.id);
    return false;
  }
  const isUnknown = outcome.kind === "open" || (outcome.kind === "stopped" && !!outcome.transfer);
  if (!isUnknown) fail(request, errorTextOf(outcome));
  else if (!service.isAwaited(request)) notifyUnknownOutcome();
  return isUnknown;
}

const sessionOf = ({ topic }: SessionRequest) =>
  useWalletConnectStore.getState().activeSessions.find((session) => session.topic === topic);

async function sign(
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
      // Nobody has seen what it can cost. Only what was signed before may go out.
      if (maxFeeOf(parsed.terms) === undefined && !findKeptRequest(request)) return undefined;
      if (!parsed.needsBroadcast) {
        const { serialized } = await signTransaction(parsed.terms, resolved);
        return respondWithSignature(request, serialized);
      }
      const [transaction] = request.params.request.params as unknown[];
      console.log("[WalletConnect] eth_sendTransaction params:", JSON.stringify(transaction));
      const check = () => {
        if (!service.isAwaited(request)) throw new Error("The app no longer waits for this");
      };
      const outcome = await payRequest(request, parsed.terms, resolved, check);
      settle(request, outcome);
    }
  }
}

/** After whatever verification it takes: by then the request may be over, or another account in use. */
export async function signRequest(request: SessionRequest, parsed: ParsedRequest): Promise<void> {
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
    await sign(request, parsed, resolved);
  } catch (error) {
    fail(request, messageOf(error).split("\n")[0]!);
  }
  return undefined;
}

/** A request that comes again after a restart is no new one when it was sent before. */
async function receiveRequest(request: SessionRequest): Promise<void> {
  const status = await requestStatusOf(request).catch(() => ({ is: "open" }) as const);
  if (status.is === "sent") respondWithHash(request, status.hash);
  else if (status.is === "dead") await service.rejectRequest(request.topic, request.id);
  else if (service.isAwaited(request)) useWalletConnectStore.getState().addRequest(request);
  // It has ended while the chain was asked.
  else notifyIfUnknown(request);
}

/** Starts the service where it doesn't run; whoever pairs waits for it. */
export function startWalletConnect(): Promise<void> {
  service.requestHandler = { onRequest: receiveRequest, onGone: notifyIfUnknown };
  return service.init();
}

export async function pairWithDapp(uri: string): Promise<void> {
  await startWalletConnect();
  await service.pair(uri);
}
