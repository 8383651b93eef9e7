// An order that swaps the dollar token against the coin of another chain, by way of Thorchain. The relay owns it and
// alone changes it; the wallet reads it, and pays its own leg.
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

/** What nobody reads here is kept as it comes. */
const loose: typeof record = looseRecord;

export const feeLinesSchema = listOf(
  loose(
    {},
    {
      /** "nvt": of the token's leg. */
      kind: text,
      asset: text,
      amount: rawAmountSchema,
    },
  ),
);
export type ThorchainFeeLine = Infer<typeof feeLinesSchema>[number];

/** Amounts are in base units: of which asset, depends on the kind. */
export const thorchainOrderSchema = loose(
  {
    id: text,
    /** "tovi_buy" takes the coin and brings the token, "tovi_sell" does the reverse. */
    kind: text,
    status: text,
    coin_chain: text,
  },
  {
    /** When it came to each status. */
    status_at: mapOf(text),
    coin: loose({}, { symbol: text, chain: text, decimals: count }),
    /** The user's own, on the coin's chain. */
    coin_address: text,
    /** The user's short address on the main chain. */
    user_norvane_address: text,
    user_evm_address: text,
    /** Where the terms have none. */
    amount_in: rawAmountSchema,
    created_at: text,
    expires_at: text,
    /** As the relay counted when it answered. */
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
            /** By which the relay's other interface knows it. */
            id: text,
            deposit_address: text,
            /** The user's payment of a sell. */
            source_tx_hash: text,
            /** What a buy has paid out. */
            target_tx_hash: text,
          },
        ),
        /** One for each attempt, the present one last. */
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
/** Of these the relay may not have seen yet what was paid. */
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
/** Also for a status that this version doesn't know. */
export const isThorchainInProgress = (status: string): boolean =>
  !isThorchainTerminalStatus(status);
export const isThorchainAwaitingPayment = (status: string): boolean => AWAIT_PAYMENT.has(status);
export const isThorchainAwaitingCoinDeposit = (status: string): boolean => AWAIT_COIN.has(status);

export const isThorchainSell = ({ kind }: Pick<ThorchainOrder, "kind">): boolean =>
  kind === "tovi_sell";

type KindAndStatus = Pick<ThorchainOrder, "kind" | "status">;

/** `hasPaymentTx`: somebody knows of a payment already. */
export const canCancelThorchainOrder = (order: KindAndStatus, hasPaymentTx: boolean): boolean =>
  !hasPaymentTx &&
  (isThorchainSell(order)
    ? isThorchainAwaitingPayment(order.status)
    : isThorchainAwaitingCoinDeposit(order.status));

export const thorchainHasPaymentTx = (order: Pick<ThorchainOrder, "kind" | "legs">): boolean =>
  isThorchainSell(order)
    ? !!order.legs?.nvt?.source_tx_hash
    : !!order.legs?.thorchain?.some((leg) => leg.deposit_tx_hash);

/** For lists and captions; what may be done with an order depends on the status itself. */
export const thorchainDisplayStatus = (
  order: KindAndStatus & Pick<ThorchainOrder, "legs">,
): string =>
  EARLY_STATUSES.has(order.status) && thorchainHasPaymentTx(order) ? "swap_pending" : order.status;

/** Nothing for a status without a text of its own: it stands for itself. */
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

/** 0 when nobody can tell. */
export const thorchainCreatedAtMs = ({ created_at: at }: Pick<ThorchainOrder, "created_at">) =>
  Date.parse(at ?? "") || 0;

export const lastThorchainLeg = ({
  legs,
}: Pick<ThorchainOrder, "legs">): ThorchainLeg | undefined => legs?.thorchain?.at(-1);

/** Where a sell is paid to. */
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
