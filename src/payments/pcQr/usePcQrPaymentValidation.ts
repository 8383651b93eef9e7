/*
 * Keeps an up-to-date answer to whether a scanned order can be paid while its screen is open. A
 * change in the request, token, payer, settings or configuration starts a new check, which aborts
 * the one before it, and a result is stored only if its run is still the current one. Leaving the
 * screen discards the result and coming back starts over. Once an order is accepted, a timer swaps
 * it for an "expired" error when the quote ends. Separately, the journal is searched on each
 * render for a locked record of the same session and payer.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { messageOf } from "@/base/errors/messageOf";
import { serviceNow } from "@/base/http/serviceClock";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { usePaymentFlowGuard } from "@/chain/payment/usePaymentFlowGuard";
import type { PaymentDeepLinkRequest } from "@/contacts/scanning/paymentLink";
import { useUserStore } from "@/user/accounts/useUserStore";
import { orderError } from "../orderError";
import { capturePcQrContext, isSameContext } from "./context";
import { usePcQrPaymentStore } from "./journal";
import type { PcQrContext, PcQrPaymentRecord } from "./record";
import { tracePcQrPayment } from "./trace";
import { requestPcQrNotificationQueue } from "./usePcQrNotificationQueue";
import { lockedRecordOf, validatePcQrPayment, type TokenDetails } from "./validation";

/**
 * The longest delay that fits a signed 32-bit integer, about 24.8 days. Browsers and Node fire a
 * timer with a longer delay almost at once.
 */
const MAX_TIMER_MS = 2 ** 31 - 1;

/**
 * Runs during render, so a context that can't be captured becomes undefined instead of an
 * exception.
 */
function currentContext(): PcQrContext | undefined {
  try {
    return capturePcQrContext();
  } catch {
    return undefined;
  }
}

/**
 * Checks a QR order with the merchant while the user is on the screen, and again whenever something changes that could
 * affect the result.
 */
export function usePcQrPaymentValidation(
  request: PaymentDeepLinkRequest,
  token: Partial<TokenDetails> | undefined,
  enabled = true,
) {
  const { pcQrSession: session } = request;
  const navigation = useNavigation();
  const { beginOperation, cancelPending } = usePaymentFlowGuard();
  // Captured once, on the first render, so the check stays tied to the payer who opened the order.
  // A later switch shows up in the comparison with `currentContext()` below.
  const [context] = useState(() => (session ? currentContext() : undefined));
  const [error, setError] = useState<string>();
  const [record, setRecord] = useState<PcQrPaymentRecord>();
  const [isChecking, setIsChecking] = useState(session !== undefined);
  const [isActive, setIsActive] = useState(true);
  const running = useRef<AbortController>(undefined);

  // Resolves to the record only if this run succeeded and is still the current one. A failure is
  // put in `error` and not thrown, so callers must handle undefined.
  const validate = async (): Promise<PcQrPaymentRecord | undefined> => {
    if (!session) return undefined;
    running.current?.abort();
    const own = new AbortController();
    running.current = own;
    const isCurrent = beginOperation();
    if (!isCurrent()) return undefined;
    setIsChecking(true);
    setRecord(undefined);
    setError(undefined);
    const { identifier, symbol, unitScale } = token ?? {};
    // A token whose details are still incomplete is passed as undefined. That is fine for KELV,
    // but a TOVI order is then refused.
    const details =
      identifier && symbol && unitScale ? { identifier, symbol, unitScale } : undefined;
    let found: PcQrPaymentRecord | undefined;
    let problem: string | undefined;
    try {
      // Thrown inside the try block so that a missing context is shown like any other problem.
      if (!context) throw orderError("unavailable");
      found = await validatePcQrPayment(request, context, details, own.signal);
    } catch (error) {
      problem = messageOf(error) || orderError("unavailable").message;
    }
    // A run that was replaced must leave the state alone, including `isChecking`, because that now
    // belongs to the newer run.
    if (!isCurrent() || own.signal.aborted) return undefined;
    setRecord(found);
    setError(problem);
    setIsChecking(false);
    return found;
  };

  const forget = () => {
    running.current?.abort();
    setRecord(undefined);
  };
  const start = useEffectEvent(() => {
    if (!session) return;
    forget();
    setError(undefined);
    // While disabled, the screen counts as checking, so a missing record isn't taken for a final
    // answer.
    if (!enabled) setIsChecking(true);
    else if (navigation.isFocused()) void validate();
  });
  // Sets `isChecking` so that on return the screen starts as pending, with neither an old record
  // nor a gap before the new check.
  const leave = useEffectEvent(() => {
    if (!session) return;
    forget();
    cancelPending();
    setIsActive(false);
    setIsChecking(true);
  });

  // Everything that could affect the result.
  const subject = JSON.stringify([request, token]);
  // Selecting text makes the store compare by value, so a new object with the same contents
  // doesn't trigger another check.
  const payer = useUserStore(({ activeUser, currentAccountNetworkMode }) =>
    JSON.stringify([activeUser, currentAccountNetworkMode]),
  );
  const isPreview = useAppSettingsStore((state) => state.usePreviewData);
  const config = useServerConfigStore((state) => state.serverConfig);
  const configStatus = useServerConfigStore((state) => state.status);
  useEffect(
    () => queueMicrotask(() => start()),
    [subject, enabled, payer, isPreview, config, configStatus],
  );
  useEffect(() => {
    // Opening the screen also fires "focus", but the effect above already starts that check.
    let hasLeft = false;
    // The last entry isn't a listener. It aborts the running check in the same cleanup.
    const unsubscribers = [
      navigation.addListener("focus", () => {
        if (!hasLeft) return;
        setIsActive(true);
        start();
      }),
      navigation.addListener("blur", () => {
        hasLeft = true;
        leave();
      }),
      () => running.current?.abort(),
    ];
    return () => unsubscribers.forEach((unsubscribe) => unsubscribe());
  }, [navigation]);

  const { sessionId, merchantOrigin } = session ?? {};
  useEffect(() => {
    if (!sessionId) return;
    tracePcQrPayment("review_open", { sessionId, merchantOrigin });
    requestPcQrNotificationQueue();
  }, [sessionId, merchantOrigin]);

  // Undefined without an accepted record, so dropping the record also clears the timer.
  const expiresAt = record?.snapshot.quote.expiresAt;
  const expire = useEffectEvent(() => {
    setRecord(undefined);
    setError(orderError("expired").message);
  });
  useEffect(() => {
    if (!expiresAt) return undefined;
    let timer: ReturnType<typeof setTimeout>;
    const wait = () => {
      // For a quote with 30 days left, the first timer runs for the maximum of about 24.8 days,
      // then `wait` measures again and sets one for the remaining 5.1. The time is measured with
      // the clock kept for the merchant's origin, not directly with the device's.
      const left = Date.parse(expiresAt) - serviceNow(merchantOrigin);
      if (left <= 0) expire();
      else timer = setTimeout(wait, Math.min(left, MAX_TIMER_MS));
    };
    wait();
    return () => clearTimeout(timer);
  }, [expiresAt, merchantOrigin]);

  const { hydrated, records } = usePcQrPaymentStore();
  const now = currentContext();
  // If the user has switched accounts, a locked record of the earlier payer isn't offered as
  // `recovery`.
  const isSamePayer = context && now && isSameContext(context, now);
  return {
    error,
    isChecking,
    /** Whether the user is on the screen. */
    isActive,
    /** Set if the order can be paid. */
    record: hydrated ? record : undefined,
    /** Set if the order may already have been paid, or if the merchant doesn't accept payment. */
    recovery: session && isSamePayer ? lockedRecordOf(records, session, context) : undefined,
    validate,
  };
}
