// An order that swaps between the dollar token and another chain's coin over Thorchain. The relay carries it out. The
// wallet creates it, pays the user's part, and tracks its status.
import {
  count,
  listOf,
  mapOf,
  number,
  looseRecord,
  type Infer,
  type record,
  text,
} from "@/base/validation/schemas";
import type { TextKey } from "@/i18n/keys";
import { rawAmountSchema } from "../../relay/order";

/** Keeps the fields that aren't listed here as they are. */
const loose: typeof record = looseRecord;

export const feeLinesSchema = listOf(
  loose(
    {},
    {
      /** "nvt" is the fee of the token leg. */
      kind: text,
      asset: text,
      amount: rawAmountSchema,
    },
  ),
);
export type ThorchainFeeLine = Infer<typeof feeLinesSchema>[number];

/**
 * Amounts are in base units, or in Thorchain's units: see thorchainAmounts.ts. Which asset they're in depends on the
 * order's kind.
 */
export const thorchainOrderSchema = loose(
  {
    id: text,
    /** A "tovi_buy" order pays with the coin and receives the token. "tovi_sell" does the reverse. */
    kind: text,
    status: text,
    coin_chain: text,
  },
  {
    /** When the order reached each status. */
    status_at: mapOf(text),
    coin: loose({}, { symbol: text, chain: text, decimals: count }),
    /** The user's address on the coin's chain. */
    coin_address: text,
    /** The user's short address on the main chain. */
    user_norvane_address: text,
    user_evm_address: text,
    /** The fallback if `terms` has none. */
    amount_in: rawAmountSchema,
    created_at: text,
    expires_at: text,
    /** As of the relay's response. */
    remaining_seconds: number,
    deposit_address: text,
    terms: loose(
      {},
      {
        amount_in: rawAmountSchema,
        source_asset: text,
        estimated_out: rawAmountSchema,
        minimum_out: rawAmountSchema,
        minimum_stable_1e8: rawAmountSchema,
        router: text,
        fee_lines: feeLinesSchema,
      },
    ),
    legs: loose(
      {},
      {
        nvt: loose(
          {},
          {
            /** Identifies this leg in the relay's API for other swaps. */
            id: text,
            deposit_address: text,
            /** For a sell, the user's payment. */
            source_tx_hash: text,
            /** For a buy, the payout. */
            target_tx_hash: text,
          },
        ),
        /** One per attempt, the current one last. */
        thorchain: listOf(
          loose(
            {},
            {
              id: text,
              deposit_tx_hash: text,
              out_tx_hash: text,
              refund_tx_hash: text,
              out_amount_1e8: rawAmountSchema,
              refund_amount_1e8: rawAmountSchema,
            },
          ),
        ),
      },
    ),
    actual: loose(
      {},
      { received: rawAmountSchema, refunded: rawAmountSchema, restored: rawAmountSchema },
    ),
  },
);
export type ThorchainOrder = Infer<typeof thorchainOrderSchema>;
export type ThorchainLegs = NonNullable<ThorchainOrder["legs"]>;
export type ThorchainLeg = NonNullable<ThorchainLegs["thorchain"]>[number];

const STATUSES = [
  "created",
  "awaiting_tovi_payment",
  "awaiting_coin_deposit",
  "tovi_confirmed",
  "depositing",
  "coin_sent",
  "swap_pending",
  "stablecoin_received",
  "paying_tovi",
  "refund_received",
  "retrying",
  "paused_choice",
  "restoring_tovi",
  "delivering_stablecoin",
  "completed",
  "tovi_restored",
  "stablecoin_delivered",
  "expired",
  "cancelled",
  "coin_refunded",
] as const;
export type ThorchainOrderStatus = (typeof STATUSES)[number];

const setOf = (...statuses: ThorchainOrderStatus[]): ReadonlySet<string> => new Set(statuses);

export const THORCHAIN_COMPLETED_STATUSES = setOf(
  "completed",
  "tovi_restored",
  "stablecoin_delivered",
);
export const THORCHAIN_FAILED_STATUSES = setOf("expired", "cancelled", "coin_refunded");
const AWAIT_PAYMENT = setOf("created", "awaiting_tovi_payment");
const AWAIT_COIN = setOf("created", "awaiting_coin_deposit");
/** Once a payment is known, these are shown as "swap_pending", since the relay may not have noticed the payment yet. */
const EARLY_STATUSES = setOf(
  "created",
  "awaiting_tovi_payment",
  "awaiting_coin_deposit",
  "tovi_confirmed",
  "depositing",
  "coin_sent",
);

export const isThorchainTerminalStatus = (status: string): boolean =>
  THORCHAIN_COMPLETED_STATUSES.has(status) || THORCHAIN_FAILED_STATUSES.has(status);
/** Also true for a status that this version doesn't know. */
export const isThorchainInProgress = (status: string): boolean =>
  !isThorchainTerminalStatus(status);
export const isThorchainAwaitingPayment = (status: string): boolean => AWAIT_PAYMENT.has(status);
export const isThorchainAwaitingCoinDeposit = (status: string): boolean => AWAIT_COIN.has(status);

export const isThorchainSell = ({ kind }: Pick<ThorchainOrder, "kind">): boolean =>
  kind === "tovi_sell";

type KindAndStatus = Pick<ThorchainOrder, "kind" | "status">;

/** `hasPaymentTx` means that this device or the relay knows that the order was paid. */
export const canCancelThorchainOrder = (order: KindAndStatus, hasPaymentTx: boolean): boolean =>
  !hasPaymentTx &&
  (isThorchainSell(order)
    ? isThorchainAwaitingPayment(order.status)
    : isThorchainAwaitingCoinDeposit(order.status));

export const thorchainHasPaymentTx = (order: Pick<ThorchainOrder, "kind" | "legs">): boolean =>
  isThorchainSell(order)
    ? !!order.legs?.nvt?.source_tx_hash
    : !!order.legs?.thorchain?.some((leg) => leg.deposit_tx_hash);

/** Only for display. What can be done with an order depends on its actual status. */
export const thorchainDisplayStatus = (
  order: KindAndStatus & Pick<ThorchainOrder, "legs">,
): string =>
  EARLY_STATUSES.has(order.status) && thorchainHasPaymentTx(order) ? "swap_pending" : order.status;

/** Undefined for an unknown status, which is shown as it is. */
export function thorchainStatusLabelKey(status: string): TextKey | undefined {
  const known = STATUSES.find((one) => one === status);
  return known && `trade:orders.status.${known}`;
}

const COIN_SYMBOLS = new Map([
  ["ethereum", "ETH"],
  ["bitcoin", "BTC"],
  ["bsc", "BNB"],
  ["zcash", "ZEC"],
]);

export function thorchainCoinSymbol({
  coin,
  coin_chain: coinChain,
}: Pick<ThorchainOrder, "coin" | "coin_chain">): string {
  const chain = (coinChain || coin?.chain || "").toLowerCase();
  return coin?.symbol?.trim() || COIN_SYMBOLS.get(chain) || chain.toUpperCase();
}

/** 0 if unknown. */
export const thorchainCreatedAtMs = ({ created_at: at }: Pick<ThorchainOrder, "created_at">) =>
  Date.parse(at ?? "") || 0;

export const lastThorchainLeg = ({
  legs,
}: Pick<ThorchainOrder, "legs">): ThorchainLeg | undefined => legs?.thorchain?.at(-1);

/** The address that a sell is paid to. */
export const thorchainDepositAddress = ({
  deposit_address: own,
  legs,
}: Pick<ThorchainOrder, "deposit_address" | "legs">): string =>
  own || legs?.nvt?.deposit_address || "";

/** What the user pays, in base units. */
export const thorchainAmountIn = ({
  terms,
  amount_in: own,
}: Pick<ThorchainOrder, "terms" | "amount_in">): string => terms?.amount_in || own || "";
