// An order of the swap relay: a user token against a stablecoin, or the other way. The relay owns it and alone changes
// it; the wallet only reads.
import {
  count,
  listOf,
  mapOf,
  number,
  record,
  text,
  textMatching,
  type Infer,
  type Schema,
} from "@/base/validation/schemas";
import { IN_FLIGHT_STATUSES, swapGaslessDetailSchema } from "./gaslessDetail";

/** In base units. What is no whole number stays as it came: it then shows as no amount, and pays none. */
export const rawAmountSchema: Schema<string> = (value) =>
  text(value) ?? (number(value) === undefined ? undefined : String(value as number));

export type SwapDirection = "buy_nvt" | "sell_nvt";

export const swapOrderSchema = record(
  {
    swap_id: text,
    /** A buy pays the stablecoin and brings the user token; a sell does the reverse. */
    direction: textMatching(/^(buy|sell)_nvt$/) as Schema<SwapDirection>,
    status: text,
    /** Of the stablecoin. */
    chain: text,
    token: text,
  },
  {
    nvt_identifier: text,
    /** What the user pays, and the fee of it. */
    amount_in: rawAmountSchema,
    fee: rawAmountSchema,
    amount_out: rawAmountSchema,
    deposit_address: text,
    recipient_address: text,
    /** The user's wallet on the order's chain. */
    user_evm_address: text,
    created_at: text,
    updated_at: text,
    /** When an unpaid order ends. */
    expires_at: text,
    remaining_seconds: number,
    /** When it came to each status. */
    status_at: mapOf(text),
    source_tx_hash: text,
    source_confirms: number,
    target_tx_hash: text,
    refund_tx_hash: text,
    error_message: text,
    /** How a buy's deposit pays its network fee. */
    gas_payment_method: text,
    gasless: swapGaslessDetailSchema,
    risk_fee: record(
      {},
      {
        amount: rawAmountSchema,
        rate_bps: number,
        level: text,
        notice: text,
        /** Out of 100. */
        score: number,
        tiers: listOf(record({ level: text, rate_bps: number })),
      },
    ),
    payout: record(
      {},
      {
        paid_amount: rawAmountSchema,
        total_amount: rawAmountSchema,
        payments: listOf(record({}, { amount: rawAmountSchema, status: text })),
      },
    ),
  },
);
export type SwapOrder = Infer<typeof swapOrderSchema>;

export const swapOrderResponseSchema = record(
  { order: swapOrderSchema },
  { required_confirms: count },
);
export type SwapOrderResponse = Infer<typeof swapOrderResponseSchema>;

type Status = string | undefined;

export const SWAP_STAGE_TERMINAL: readonly Status[] = [
  "completed",
  "expired",
  "refunded",
  "cancelled",
];

export const isSwapStageSettled = (status: Status): boolean => SWAP_STAGE_TERMINAL.includes(status);

/** It has ended unpaid as far as the relay knew. A deposit that comes all the same goes back, and the order with it. */
export const isSwapExpiredOrCanceled = (status: Status): boolean =>
  status === "expired" || status === "cancelled";

/** Nothing about it changes any more. */
export const isSwapOver = (status: Status): boolean =>
  isSwapStageSettled(status) && !isSwapExpiredOrCanceled(status);

export const isSwapPayoutComplete = (status: Status): boolean => status === "completed";

export const isFilledText = (value: string | undefined): boolean => !!value?.trim();

type Deposit = Pick<SwapOrder, "source_tx_hash" | "gasless">;

/** Nothing of the deposit has left the wallet, and nothing of it will. */
export const isSwapGaslessFailedBeforeBroadcast = ({ source_tx_hash, gasless }: Deposit): boolean =>
  gasless?.status === "failed" && !isFilledText(source_tx_hash) && !isFilledText(gasless.tx_hash);

/** `localHash`: of a deposit that this device has broadcast. */
export function hasSwapDepositBroadcast(order: Deposit, localHash?: string): boolean {
  if (isSwapGaslessFailedBeforeBroadcast(order)) return false;
  const { source_tx_hash, gasless } = order;
  return (
    [source_tx_hash, localHash, gasless?.tx_hash].some(isFilledText) ||
    IN_FLIGHT_STATUSES.includes(gasless?.status)
  );
}

export const isUnpaidRelaySwap = (order: SwapOrder | undefined): order is SwapOrder =>
  order?.status === "pending" &&
  !isSwapGaslessFailedBeforeBroadcast(order) &&
  !hasSwapDepositBroadcast(order);

/** Completes the keys of status texts. */
export const swapOrderStatusLabelKey = (status: string, hasFailed = false): string =>
  hasFailed ? "failed" : status;

/** 0 when nobody can tell. */
const timeOf = (text: string | undefined): number => Date.parse(text ?? "") || 0;

export const swapCreatedAtMs = ({ created_at: at }: Pick<SwapOrder, "created_at">): number =>
  timeOf(at);

/** The one that says more: the later word of the relay, or else the one that knows the payout. */
export function preferFresherSwapOrder(current: SwapOrder | undefined, candidate: SwapOrder) {
  if (!current) return candidate;
  const later = timeOf(candidate.updated_at) - timeOf(current.updated_at);
  if (later !== 0) return later > 0 ? candidate : current;
  const isPaidOut = (order: SwapOrder) =>
    order.status === "completed" && isFilledText(order.target_tx_hash);
  return isPaidOut(candidate) && !isPaidOut(current) ? candidate : current;
}

/** Each order once, the newest first. */
export function mergeOrders(lists: readonly (readonly SwapOrder[] | undefined)[]): SwapOrder[] {
  const byId = new Map<string, SwapOrder>();
  for (const order of lists.flatMap((orders) => orders ?? [])) {
    if (!byId.has(order.swap_id)) byId.set(order.swap_id, order);
  }
  return [...byId.values()].sort((a, b) => swapCreatedAtMs(b) - swapCreatedAtMs(a));
}
