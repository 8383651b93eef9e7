// An order at the buy service: what is asked for it, and how far it has come.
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

/** Base units, as digits alone. */
const integerText: Schema<string> = (value) => {
  const counted = count(value);
  return counted === undefined ? textMatching(/^\d+$/)(value) : String(counted);
};

export const payOrderDetailsSchema = record(
  { id: positiveCount, latestStatus: nonEmptyText, currencyCode: text },
  {
    /** The number that users read. */
    checkoutOrderId: nonEmptyText,
    paymentProvider: text,
    /** Where it is paid to. */
    paymentIntentRecipient: text,
    paymentIntentCryptoCurrencyId: text,
    paymentIntentCryptoTotalAmount: integerText,
    paymentIntentCryptoFilledAmount: integerText,
    /** Where the bought coins go. */
    recipient: text,
    validityInSeconds: number,
    createdAt: text,
    /** Of the delivery. */
    txHash: text,
    /** To be delivered, and delivered so far, in the smallest unit of what is bought. */
    totalAmount: integerText,
    filledAmount: integerText,
    price: text,
  },
);
export type PayOrderDetails = Infer<typeof payOrderDetailsSchema>;

export const createdOrderSchema = record({ id: positiveCount });

export type PayOrderRequest = {
  /** Of the rate's tier. */
  currencyCode: string;
  cryptoCurrencyId: string;
  /** In the currency's smallest unit. */
  cryptoPayAmount: string;
  recipient: string;
  validityInSeconds: number;
  /** The layer-2 address that gets the bonus. */
  airdropRecipient?: string;
};

/** The words of each status; their translations are named after them. */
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

/** In ms; nothing where the service doesn't say it. */
export function createdAtOf({ createdAt }: Pick<PayOrderDetails, "createdAt">): number | undefined {
  const time = Date.parse(createdAt ?? "");
  return Number.isNaN(time) ? undefined : time;
}

/** Until when it can be paid, in ms. */
export function expiresAtOf(
  order: Pick<PayOrderDetails, "createdAt" | "validityInSeconds">,
): number | undefined {
  const createdAt = createdAtOf(order);
  const { validityInSeconds } = order;
  return createdAt === undefined || validityInSeconds === undefined
    ? undefined
    : createdAt + validityInSeconds * 1000;
}

/** What is still to be paid, in the smallest unit of TOVI or whatever else; nothing where the total is unknown. */
export function remainingToviPayment({
  paymentIntentCryptoTotalAmount: total,
  paymentIntentCryptoFilledAmount: filled = "0",
}: PayOrderDetails): string | undefined {
  if (total === undefined) return undefined;
  const rest = BigInt(total) - BigInt(filled);
  return String(rest > 0n ? rest : 0n);
}

/** What can be paid for an order at this moment: nothing once it is over, has run out or is paid in full. */
export function dueAmount(order: PayOrderDetails, now: number): string | undefined {
  const expiresAt = expiresAtOf(order);
  const rest = remainingToviPayment(order);
  const isOpen = awaitsPayment(order) && expiresAt !== undefined && now < expiresAt;
  return isOpen && bn(rest).gt(0) ? rest : undefined;
}
