// Checks an order again right before it's paid. It may have ended, been paid, or changed since the user saw it.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { TextKey } from "@/i18n/keys";
import { parseBaseUnits } from "@/otherassets/assets/units";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import { type HasPaid, createPaidCheck } from "@/otherassets/send/confirm/paidCheck";
import { isSwapCountdownExpired } from "../relay/expiry";
import { swapCreatedAtMs, type SwapOrder } from "../relay/order";
import { getSwapOrder } from "../relay/swapRelayClient";

/** Nothing was sent. `textKey` is the message that tells the user why. */
export class DepositStoppedError extends Error {
  override readonly name = "DepositStoppedError";

  constructor(
    readonly textKey: TextKey,
    readonly values?: Record<string, string>,
    /** Retrying won't help: the user has to do something else first, or confirm again. */
    readonly isFinal = false,
  ) {
    super(textKey);
  }
}

/** The terms that the user agrees to, as one string. */
export const orderTermsOf = (order: SwapOrder): string =>
  JSON.stringify([
    order.chain,
    order.token,
    order.amount_in,
    order.amount_out,
    order.deposit_address,
    order.recipient_address,
    order.risk_fee?.amount,
    order.risk_fee?.notice,
  ]);

/** Whether the order is still waiting for its deposit, on the terms that the user saw. `now` is the relay's time. */
export const isPayableAs = (fresh: SwapOrder, shown: SwapOrder, now: number): boolean =>
  fresh.swap_id === shown.swap_id &&
  fresh.status === "pending" &&
  !fresh.source_tx_hash &&
  !isSwapCountdownExpired(fresh.remaining_seconds, fresh.expires_at, now) &&
  orderTermsOf(fresh) === orderTermsOf(shown);

/** The paying wallet, and the contract of the token it pays with. */
type Payer = { network: OtherAssetsNetwork; address: string; contract: string; hasPaid?: HasPaid };

/** Throws a `DepositStoppedError` unless the order can be paid. Call this before resending a deposit, too. */
export async function assertPayableOrder(
  networkMode: NetworkMode,
  shown: SwapOrder,
  { address: from, ...payer }: Payer,
): Promise<void> {
  const checkPaid = createPaidCheck({
    ...payer,
    networkMode,
    from,
    to: shown.deposit_address ?? "",
    amount: parseBaseUnits(shown.amount_in),
  });
  let fresh: SwapOrder;
  try {
    fresh = (await getSwapOrder(networkMode, shown.swap_id)).order;
  } catch {
    throw new DepositStoppedError("common:networkUnstable");
  }
  const isPaid = await checkPaid({ createdAt: swapCreatedAtMs(fresh) || undefined });
  if (isPaid || !isPayableAs(fresh, shown, swapRelayNow(networkMode))) {
    // Final, because "Retry" would pay on new terms that the user hasn't seen.
    throw new DepositStoppedError("otherAssets:swap.nvtGas.errors.changed", undefined, true);
  }
}

/** The same EVM address can be written in lowercase or, with a checksum, in mixed case. */
export const isSameWallet = (one: string, other: string): boolean =>
  /^0x/i.test(one) ? one.toLowerCase() === other.toLowerCase() : one === other;

/** Whether the payout goes to the payer's own account. */
export const paysOwnAccount = (
  { direction, recipient_address: recipient = "" }: SwapOrder,
  { accountAddress, wallet }: { accountAddress: string; wallet: string },
): boolean =>
  direction === "buy_nvt"
    ? accountAddress !== "" && recipient === accountAddress
    : wallet !== "" && isSameWallet(recipient, wallet);
