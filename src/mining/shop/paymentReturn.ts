// What happens when the user returns from the payment screens to the shop's page.
import { startHandoff, belongsToAccount } from "./handoffSteps";
import { loadPage } from "./pageLoad";
import { accountKeyOf, type ShopStep } from "./shopState";

/**
 * Until this flag is set, further pay requests are ignored. Once it's set, a pay request or a
 * navigation counts as a sign that the user is back, and ends the opening.
 */
export function handleCovered(step: ShopStep) {
  const { opening } = step.state;
  if (opening) step.change({ opening: { ...opening, leftCheckout: true } });
}

export function handleReturn(step: ShopStep) {
  const { areRecordsLoaded, isOnTop, successResult, pendingRequest } = step.facts;
  if (!areRecordsLoaded || !isOnTop) return;
  const accountKey = accountKeyOf(step.facts);
  const { opening, reloadsOnReturn, isRenderLost, lastUrl, checkoutUrl } = step.state;
  step.change({ opening: undefined });
  // For example, "MAIN_NET:kel1me" has become "MAIN_NET:kel1other". Nothing of the old account may
  // remain, so the shop starts again at its first URL.
  if (accountKey !== step.state.accountKey) {
    step.change({ accountKey, handoff: undefined, activeRecovery: undefined });
    step.setPending(null);
    step.dropResult();
    if (step.state.origin) loadPage(step, checkoutUrl);
    return;
  }
  if (successResult) {
    // A result that the page hasn't dealt with yet is kept, and also holds back the cleanup below.
    if (successResult.returnPageReady) step.dropResult();
    return;
  }
  // The requests are compared by identity. One that belongs to something other than this opening
  // stays pending.
  if (pendingRequest && (!opening || opening.request === pendingRequest)) step.setPending(null);
  if (reloadsOnReturn || isRenderLost) loadPage(step, opening?.pageUrl ?? lastUrl);
}

/** Runs even while the payment screens cover the shop, so that the page is ready when they close. */
export function handleResult(step: ShopStep) {
  const { successResult: result, areRecordsLoaded, records, networkMode } = step.facts;
  if (!result) {
    // Lets the same result be handled again if it's set anew.
    step.change({ handledResult: "" });
    return;
  }
  const { accountAddress = "" } = step.facts;
  const { txHash, returnUrl } = result;
  const key = JSON.stringify([txHash, returnUrl, networkMode, accountAddress]);
  if (!areRecordsLoaded || key === step.state.handledResult) return;
  const known = records.filter((record) => txHash && record.txHash === txHash);
  const record = known.find(
    (one) => belongsToAccount(step, one) && one.request.merchantOrigin === step.state.origin,
  );
  // The transaction is recorded, but not for this account and origin, so this page mustn't hear of
  // it. If there's no record at all, the result is still reported through the URL below.
  if (!step.isOfShop(returnUrl) || (known.length > 0 && !record)) {
    step.dropResult();
    return;
  }
  step.change({ handledResult: key });
  if (record) {
    startHandoff(step, record);
  } else {
    const url = new URL(returnUrl);
    if (txHash) url.searchParams.set("nvt_tx", txHash);
    loadPage(step, url.href);
    step.effects.push({ do: "markReady", txHash });
  }
  step.change({ opening: undefined });
}
