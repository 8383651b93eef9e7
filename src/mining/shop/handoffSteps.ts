// Hands a payment back to the shop's page: in place if the page can take it, otherwise by loading it again.
import type { MerchantPaymentRecovery } from "@/payments/checkout/recovery";
import {
  createMerchantPageHandoff,
  isMerchantHintApplied,
  isMerchantHintRejected,
  isMerchantPageReady,
  matchesMerchantDocument,
} from "./handoff";
import { loadPage } from "./pageLoad";
import type { ShopStep } from "./shopState";

/**
 * Each call creates a new attempt ID, so replies to an earlier attempt no longer match. `byReload`
 * rules out the in-place way.
 */
export function startHandoff(
  step: ShopStep,
  record: MerchantPaymentRecovery,
  recreate = false,
  byReload = false,
) {
  const { language, newAttemptId } = step.facts;
  const attempt = createMerchantPageHandoff(record, language, newAttemptId());
  const { opening, lastUrl, isPageReady, isRenderLost } = step.state;
  // While a page is being opened, its URL counts, not the last one.
  const pageUrl = opening?.pageUrl ?? lastUrl;
  const inPlace =
    !byReload && !isRenderLost && isPageReady && matchesMerchantDocument(pageUrl, attempt);
  step.change({
    activeRecovery: record,
    hasError: false,
    handoff: { ...attempt, inPlace, isApplied: false, hasFailed: false },
  });
  // In place, `markReady` waits for the page's reply. After a load, it's requested right away.
  if (inPlace) {
    step.effects.push({ do: "submit", handoff: attempt });
    return;
  }
  loadPage(step, attempt.url, recreate);
  step.effects.push({ do: "markReady", txHash: record.txHash });
}

export function failHandoff(step: ShopStep) {
  const { handoff } = step.state;
  // A second failure of the same attempt changes nothing.
  if (!handoff || handoff.hasFailed) return;
  step.change({ handoff: { ...handoff, hasFailed: true } });
  if (!belongsToAccount(step, handoff.record)) return;
  // An in-place attempt gets one more try by loading the page. That attempt has `inPlace` false,
  // so if it fails too, the error is shown and the cycle ends.
  if (handoff.inPlace) startHandoff(step, handoff.record, false, true);
  else step.change({ hasError: true, isLoading: false });
}

/**
 * Both the account and the network must match, since either can change while a payment is pending.
 */
export function belongsToAccount(
  step: ShopStep,
  { accountAddress, request }: MerchantPaymentRecovery,
): boolean {
  return (
    accountAddress === step.facts.accountAddress && request.networkMode === step.facts.networkMode
  );
}

/** Returns whether the message was a reply about the payment being handed back. */
export function handleHandoffReply(step: ShopStep, message: unknown, from: string): boolean {
  const { handoff, origin } = step.state;
  if (!handoff || !belongsToAccount(step, handoff.record)) return false;
  if (handoff.record.request.merchantOrigin !== origin) return false;
  const { txHash } = handoff.record;
  if (isMerchantHintApplied(message, from, handoff)) {
    step.change({ handoff: { ...handoff, isApplied: true, hasFailed: false } });
    step.effects.push({ do: "markReady", txHash });
    return true;
  }
  // Once the payment was applied, a late rejection is ignored and doesn't start a reload.
  if (!handoff.isApplied && isMerchantHintRejected(message, from, handoff)) {
    failHandoff(step);
    return true;
  }
  // Readiness ends the handoff, whether or not an applied reply came before.
  if (!isMerchantPageReady(message, from, handoff)) return false;
  step.change({ handoff: undefined, hasError: false, isLoading: false });
  step.effects.push({ do: "markReady", txHash });
  if (step.facts.isOnTop) step.dropResult();
  return true;
}
