// An order at the buy service: what has to be paid for it, and its status.
import { bn } from "@/base/amounts/decimal";
import {
  count,
  nonEmptyText,
  number,
  positiveCount,
  record,
  text,
  textMatching,
  type Infer,
  type Schema,
} from "@/base/validation/schemas";
import { INSUFFICIENT_STATUS } from "@/base/config/constants";

/** An amount in base units, as digits only. The service may also send a number. */
const integerText: Schema<string> = (value) => {
  const counted = count(value);
  return counted === undefined ? textMatching(/^\d+$/)(value) : String(counted);
};

export const payOrderDetailsSchema = record(
  { id: positiveCount, latestStatus: nonEmptyText, currencyCode: text },
  {
    /** The order number that users see. */
    checkoutOrderId: nonEmptyText,
    paymentProvider: text,
    /** The address that the payment goes to. */
    paymentIntentRecipient: text,
    paymentIntentCryptoCurrencyId: text,
    paymentIntentCryptoTotalAmount: integerText,
    paymentIntentCryptoFilledAmount: integerText,
    /** The address that the bought coins go to. */
    recipient: text,
    validityInSeconds: number,
    createdAt: text,
    /** The hash of the delivery transaction. */
    txHash: text,
    /** How much will be delivered in total, and how much already was, in the smallest unit of the bought asset. */
    totalAmount: integerText,
    filledAmount: integerText,
    price: text,
  },
);
export type PayOrderDetails = Infer<typeof payOrderDetailsSchema>;

export const createdOrderSchema = record({ id: positiveCount });

export type PayOrderRequest = {
  /** The code of the price tier. */
  currencyCode: string;
  cryptoCurrencyId: string;
  /** In the currency's smallest unit. */
  cryptoPayAmount: string;
  recipient: string;
  validityInSeconds: number;
  /** The layer-2 address that gets the bonus. */
  airdropRecipient?: string;
};

/** How each status is shown. These strings are also translation keys. */
export const OrderStatusEnum = {
  pending_payment: "Pending Payment",
  pending_delivery: "Pending Delivery",
  direct_delivery_claimed: "Pending Delivery",
  expired: "Expired",
  failed: "Failed",
  exhausted: "Failed",
  completed: "Completed",
} as const;

export const TERMINAL_ORDER_STATUSES: readonly string[] = [
  "failed",
  "expired",
  "completed",
  "exhausted",
];

export const isTerminalOrderStatus = (status: string | undefined): boolean =>
  TERMINAL_ORDER_STATUSES.includes(status ?? "");

export const awaitsPayment = ({ latestStatus }: Pick<PayOrderDetails, "latestStatus">): boolean =>
  INSUFFICIENT_STATUS.includes(latestStatus);

export const orderNumber = ({ checkoutOrderId, id }: PayOrderDetails): string =>
  checkoutOrderId ?? String(id);

/** In ms. Undefined if the service doesn't report it. */
export function createdAtOf({ createdAt }: Pick<PayOrderDetails, "createdAt">): number | undefined {
  const time = Date.parse(createdAt ?? "");
  return Number.isNaN(time) ? undefined : time;
}

/** When the order expires, in ms. */
export function expiresAtOf(
  order: Pick<PayOrderDetails, "createdAt" | "validityInSeconds">,
): number | undefined {
  const createdAt = createdAtOf(order);
  const { validityInSeconds } = order;
  return createdAt === undefined || validityInSeconds === undefined
    ? undefined
    : createdAt + validityInSeconds * 1000;
}

/**
 * What's still due, in the smallest unit of the payment currency, which isn't always TOVI. Undefined if the total is
 * unknown.
 */
export function remainingToviPayment({
  paymentIntentCryptoTotalAmount: total,
  paymentIntentCryptoFilledAmount: filled = "0",
}: PayOrderDetails): string | undefined {
  if (total === undefined) return undefined;
  const rest = BigInt(total) - BigInt(filled);
  return String(rest > 0n ? rest : 0n);
}

/** How much can be paid for an order now. Undefined if the order has ended, has expired, or is paid in full. */
export function dueAmount(order: PayOrderDetails, now: number): string | undefined {
  const expiresAt = expiresAtOf(order);
  const rest = remainingToviPayment(order);
  const isOpen = awaitsPayment(order) && expiresAt !== undefined && now < expiresAt;
  return isOpen && bn(rest).gt(0) ? rest : undefined;
}
