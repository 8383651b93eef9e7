import { useMemo } from "react";
import { useNow } from "@/base/async/useNow";
import { inFlightBuysOf } from "@/trade/buy/tovi/inFlightRows";
import { useToviBuyPaymentStore } from "@/trade/buy/tovi/useToviBuyPaymentStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { LazyComponent } from "./LazyComponent";

const loadBuys = async () => (await import("@/trade/buy/tovi/InFlightBuys")).InFlightBuys;
const MINUTE_MS = 60_000;

/** Loads the buy service's client only if a purchase was paid within the last hour. */
export function InFlightBuysJob() {
  const accountAddress = useCurrentAccount()?.shortAddress ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const payments = useToviBuyPaymentStore((state) => state.payments);
  const now = useNow(Object.keys(payments).length > 0 ? Infinity : 0, MINUTE_MS);
  const buys = useMemo(
    () => inFlightBuysOf(payments, { networkMode, accountAddress }, now),
    [payments, networkMode, accountAddress, now],
  );
  return buys.length > 0 && <LazyComponent load={loadBuys} mayStart buys={buys} />;
}
