import { useEffect, useMemo, useState } from "react";
import { inFlightBuysOf } from "@/trade/buy/tovi/inFlightRows";
import { useToviBuyPaymentStore } from "@/trade/buy/tovi/useToviBuyPaymentStore";
import { loadedOnFirstUse } from "@/ui/parts/loadedOnFirstUse";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

const InFlightBuys = loadedOnFirstUse(
  async () => (await import("@/trade/buy/tovi/InFlightBuys")).InFlightBuys,
);
const MINUTE_MS = 60_000;

/** Loads the buy service's client only where a purchase was paid within the hour. */
export function InFlightBuysJob() {
  const accountAddress = useCurrentAccount()?.shortAddress ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const payments = useToviBuyPaymentStore((state) => state.payments);
  const [now, setNow] = useState(Date.now);
  const hasPayments = Object.keys(payments).length > 0;
  useEffect(() => {
    if (!hasPayments) return undefined;
    const timer = setInterval(() => setNow(Date.now()), MINUTE_MS);
    return () => clearInterval(timer);
  }, [hasPayments]);
  const buys = useMemo(
    () => inFlightBuysOf(payments, { networkMode, accountAddress }, now),
    [payments, networkMode, accountAddress, now],
  );
  return buys.length > 0 && <InFlightBuys buys={buys} />;
}
