// Passes orders from the shop's page to the payment screens, one at a time. Orders that the current account already has
// a payment record for aren't passed on.
import { reviewParamsOf } from "@/payments/checkout/reviewParams";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";
import { startHandoff } from "./handoffSteps";
import { parsePayRequest } from "./payRequest";
import { handleReturn } from "./paymentReturn";
import type { ShopStep } from "./shopState";

export function handlePayRequest(step: ShopStep, message: unknown, from: string) {
  const pageRequest = parsePayRequest(message);
  const { origin } = step.state;
  const { isOnTop, successResult, networkMode, accountAddress } = step.facts;
  if (!pageRequest || !origin || !isOnTop || step.state.handoff || successResult) return;
  if (step.state.opening?.leftCheckout) handleReturn(step);
  if (step.state.opening) return;
  if (!step.isOfShop(from) || !step.isOfShop(pageRequest.returnUrl)) return;
  const request = { ...pageRequest, merchantOrigin: origin, networkMode, accountAddress };
  if (!step.facts.areRecordsLoaded) return;
  step.change({ isPageReady: true, isLoading: false });

  const recovery = step.facts.recoveryOf(request);
  if (recovery) {
    startHandoff(step, recovery);
    return;
  }
  const id = step.state.openings + 1;
  // If `from` is only an origin, the page's last URL is more precise.
  const pageUrl = from === origin ? step.state.lastUrl : from;
  step.change({
    activeRecovery: undefined,
    lastUrl: pageUrl,
    openings: id,
    opening: { id, request, pageUrl, leftCheckout: false },
  });
  step.setPending(request);
  openPayment(step, request);
}

function openPayment(step: ShopStep, request: MerchantPayRequest) {
  const { tokenName, identifier } = request;
  const pay = (asset: Parameters<typeof reviewParamsOf>[1]) =>
    step.effects.push({ do: "pay", way: reviewParamsOf(request, asset) });
  if (tokenName === "KELV") return pay({ tokenName });
  const { tokens } = step.facts;
  // The payment review loads the token itself. While the token list is unavailable, don't tell buyers that they don't
  // have the token.
  if (tokens === "unknown") return pay({ tokenName, identifier });
  const [wantedId, wantedName] = [identifier?.toLowerCase(), tokenName.toLowerCase()];
  const token =
    (wantedId && tokens.find((held) => held.identifier.toLowerCase() === wantedId)) ||
    tokens.find(({ symbol }) => symbol.toLowerCase() === wantedName);
  if (token) return pay({ tokenName: token.symbol, identifier: token.identifier });
  const name = identifier ? `identifier=${identifier}` : `symbol=${tokenName.toUpperCase()}`;
  step.effects.push(
    { do: "warn", text: `No NVT matching ${name} in this account` },
    { do: "showMissingToken" },
  );
  return undefined;
}

/** Shows an error if the payment screen hasn't opened in time. */
export function timeOutOpening(step: ShopStep, id: number) {
  if (step.facts.isOnTop && step.state.opening?.id === id) failOpening(step);
}

export function failOpening(step: ShopStep) {
  const { opening } = step.state;
  if (!opening) return;
  step.change({ opening: undefined, hasError: true });
  if (step.facts.pendingRequest === opening.request) step.setPending(null);
}
