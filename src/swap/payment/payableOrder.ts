// An order is paid only as it is now: it may have ended, been paid or been changed since it was shown.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { TextKey } from "@/i18n/keys";
import { parseBaseUnits } from "@/otherassets/assets/units";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import { type HasPaid, createPaidCheck } from "@/otherassets/send/confirm/paidCheck";
import { isSwapCountdownExpired } from "../relay/expiry";
import { swapCreatedAtMs, type SwapOrder } from "../relay/order";
import { getSwapOrder } from "../relay/swapRelayClient";

/** Nothing was sent; the user reads why. */
export class DepositStoppedError extends Error {
  override readonly name = "DepositStoppedError";

  constructor(
    readonly textKey: TextKey,
    readonly values?: Record<string, string>,
    /** The user has to do something else first, or to confirm anew. */
    readonly isFinal = false,
  ) {
    super(textKey);
  }
}

/** What the user agrees to of an order, as one text. */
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

/** Waits for its deposit, on the terms that were shown. `now`: by the relay's clock. */
export const isPayableAs = (fresh: SwapOrder, shown: SwapOrder, now: number): boolean =>
  fresh.swap_id === shown.swap_id &&
  fresh.status === "pending" &&
  !fresh.source_tx_hash &&
  !isSwapCountdownExpired(fresh.remaining_seconds, fresh.expires_at, now) &&
  orderTermsOf(fresh) === orderTermsOf(shown);

/** The wallet on the order's chain, and the contract of the token that it pays. */
type Payer = { network: OtherAssetsNetwork; address: string; contract: string; hasPaid?: HasPaid };

/** Before any deposit goes out, a repeated one too. */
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
    // He agreed to something else: "Retry" would pay the new terms unseen.
    throw new DepositStoppedError("otherAssets:swap.nvtGas.errors.changed", undefined, true);
  }
}

/** EVM addresses are written in two ways. */
export const isSameWallet = (one: string, other: string): boolean =>
  /^0x/i.test(one) ? one.toLowerCase() === other.toLowerCase() : one === other;

/** Whether the payout comes to the one who pays. */
export const paysOwnAccount = (
  { direction, recipient_address: recipient = "" }: SwapOrder,
  { accountAddress, wallet }: { accountAddress: string; wallet: string },
): boolean =>
  direction === "buy_nvt"
    ? accountAddress !== "" && recipient === accountAddress
    : wallet !== "" && isSameWallet(recipient, wallet);
