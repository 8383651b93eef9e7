// The swap relay's orders: how they're stored, and how the relay reports them.
import type { Network } from "../mainOrTest";
import type { State as Store } from "../state";
import { createOrderStore, type OrderStore } from "./orderStore";
import type { Asset, Stablecoin, SwapChain } from "./hotWallets";

export const STATUSES = [
  "pending",
  "mempool_seen",
  "deposit_detected",
  "confirming",
  "sending",
  "send_failed",
  "refund_pending",
  "refunded",
  "completed",
  "expired",
  "cancelled",
] as const;
export type Status = (typeof STATUSES)[number];
/** How many confirmations a deposit has when the payout begins. */
export const REQUIRED_CONFIRMS = 3;

/** A request that moves the deposit, and the fee for it. The user signs it and the relay sends it to the chain. */
export type Forward = {
  status:
    | "awaiting_signature"
    | "approval_signature_required"
    | "submitting"
    | "submitted"
    | "verifying_transaction"
    | "confirmed"
    | "failed"
    | "cancelled";
  /** In base units. The user pays it on top of the deposit, which is the order's amount. */
  fee: string;
  nonce: string;
  /** In seconds of the chain's clock. */
  deadline: number;
  signature?: string;
  /** What the user signed along with the request, so that the forwarder may move the token. */
  approvals?: string[];
  permit?: string;
  tronApproval?: { tx_id: string; raw_data_hex: string; signature: string };
  isFunded?: boolean;
  approvalHash?: string;
  hash?: string;
  errorCode?: string;
};

/** What a test has set for an order. */
type Wishes = {
  /** The order stays at this status. */
  heldAt?: Status;
  /** The relay doesn't see the deposit before this time (ms), or until the user reports it. */
  blindUntil?: number | "notice";
  /** Any deposit is refunded. */
  refund?: boolean;
  /** How many payments the payout is split into. */
  payments?: number;
  /** IDs of the orders that are paid out in the same transfer, including this one. */
  together?: string[];
  /** The next submission needs a new signature for its approval. */
  newApproval?: boolean;
  /** Fields to override in the relay's responses. */
  order?: Record<string, unknown>;
  gasless?: Record<string, unknown>;
};

export type Order = {
  id: string;
  network: Network;
  direction: "buy_nvt" | "sell_nvt";
  chain: SwapChain;
  token: Stablecoin;
  nvt: string;
  amountIn: string;
  amountOut: string;
  fee: string;
  deposit: string;
  recipient: string;
  /** The user's account on the main chain. Older orders don't have it. */
  account?: string;
  /** The user's wallet on the order's chain. */
  wallet: string;
  gas?: "native" | "gasless_v2" | Stablecoin;
  /** In ms, like the order's other times. */
  createdAt: number;
  updatedAt: number;
  expiresAt: number;
  status: Status;
  statusAt: Partial<Record<Status, number>>;
  /** Who paid, and what arrived. */
  source?: { hash: string; from: string; amount: string };
  confirms?: number;
  payments?: { amount: string; hash?: string }[];
  refundHash?: string;
  forward?: Forward;
  /** ID of the transfer relay's transfer that pays the deposit. Cleared if the transfer fails or expires. */
  transfer?: string;
  riskFee?: Record<string, unknown>;
  /** The user has reported the deposit. */
  isTold?: boolean;
  /**
   * Set when the order is completed. Orders that a test added as already completed don't have it, and earn no rewards.
   */
  isRewardable?: boolean;
  wishes: Wishes;
};

export const userToken = ({ network }: Order): Asset => ({ network, chain: "norvane" });
export const stablecoin = ({ network, chain, token }: Order): Asset => ({ network, chain, token });
export const isOver = ({ status }: Order) =>
  ["completed", "refunded", "expired", "cancelled"].includes(status);

/** Wallets write their addresses with or without the checksum's capitals. */
export const isSameWallet = (one: string, other: string) =>
  one.toLowerCase() === other.toLowerCase();

const iso = (time: number) => new Date(time).toISOString();

function payoutJson({ payments = [], amountOut }: Order) {
  if (payments.length < 2) return undefined;
  const paid = payments.filter(({ hash }) => hash);
  return {
    paid_amount: String(paid.reduce((sum, { amount }) => sum + BigInt(amount), 0n)),
    total_amount: amountOut,
    payments: payments.map(({ amount, hash }) => ({
      amount,
      status: hash ? "paid" : "processing",
    })),
  };
}

export const orderJson = (order: Order) => ({
  swap_id: order.id,
  direction: order.direction,
  status: order.status,
  chain: order.chain,
  token: order.token,
  nvt_identifier: order.nvt,
  amount_in: order.amountIn,
  amount_out: order.amountOut,
  fee: order.fee,
  deposit_address: order.deposit,
  recipient_address: order.recipient,
  user_evm_address: order.wallet,
  created_at: iso(order.createdAt),
  updated_at: iso(order.updatedAt),
  expires_at: iso(order.expiresAt),
  remaining_seconds: Math.max(0, Math.floor((order.expiresAt - Date.now()) / 1000)),
  status_at: Object.fromEntries(
    Object.entries(order.statusAt).map(([status, time]) => [status, iso(time)]),
  ),
  source_tx_hash: order.source?.hash,
  source_confirms: order.confirms,
  target_tx_hash: order.payments?.findLast(({ hash }) => hash)?.hash,
  refund_tx_hash: order.refundHash,
  gas_payment_method: order.gas,
  risk_fee: order.riskFee,
  payout: payoutJson(order),
  ...order.wishes.order,
});

export type SwapOrderStore = OrderStore<Order>;

export function createSwapOrderStore(keep: Store["keep"]): SwapOrderStore {
  const store = createOrderStore<Order>(keep, "swapOrders");
  return {
    ...store,
    change(id, changes) {
      const isCompleted = changes.status === "completed" && store.find(id)?.status !== "completed";
      store.change(id, isCompleted ? { ...changes, isRewardable: true } : changes);
    },
  };
}
