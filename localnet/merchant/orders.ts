// The merchant's orders and their states. Only the ledger completes an order, never a wallet's notice.
import { randomBytes, randomUUID } from "node:crypto";
import type { Transaction } from "../mainChain/ledger";
import { ChainError } from "../mainChain/chainError";
import { dolvOf, KELV } from "../mainChain/tokens";
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { inBaseUnits } from "../swap/terms";

/** A payment session of an order, with its own quote. Each new QR code starts one. */
export type Code = {
  sessionId: string;
  paymentId: string;
  token: string;
  from: number;
  until: number;
};

export type Notice = { txid: string; outcome: "submitted" | "unknown"; receivedAt: string };

export type Order = {
  id: string;
  network: Network;
  /** Paid by scanning a QR code on a computer, or on the checkout page inside the wallet. */
  way: "pcQr" | "checkout";
  currency: "KELV" | "TOVI";
  /** In KELV or TOVI, not in base units. */
  amount: string;
  memo: string;
  /** Oldest first. */
  codes: Code[];
  /** The first notice that a wallet sent about its payment. */
  submission?: Notice;
  notices: Notice[];
  /** Fields that tests override in later responses about the order. */
  changes: Record<string, unknown>;
};

export type State = "awaiting_payment" | "confirming" | "completed" | "expired" | "review_required";
type Settlement = { acceptedTxids: string[]; acceptedAt: string };
type OrderStatus = { state: State; txid?: string; settlement: Settlement | null };

export type NewOrder = Pick<Order, "network" | "way" | "currency" | "amount"> & {
  /** How long the quote is valid. */
  seconds?: number;
};

const QUOTE_SECONDS = 600;

export const assetOf = ({ network, currency }: Pick<Order, "network" | "currency">) =>
  currency === "KELV"
    ? { asset: KELV, decimals: 7, unitScale: 10_000_000 }
    : { asset: dolvOf(network).identifier, decimals: 2, unitScale: dolvOf(network).unitScale };

export const amountRawOf = (order: Pick<Order, "network" | "currency" | "amount">): bigint =>
  inBaseUnits(order.amount, assetOf(order).decimals);

/** Whether the amount is above zero and has no more decimals than the currency allows. */
export const isPayable = (order: Pick<Order, "network" | "currency" | "amount">): boolean => {
  const [, fraction = ""] = order.amount.split(".");
  return fraction.length <= assetOf(order).decimals && amountRawOf(order) > 0n;
};

export const codeOf = ({ codes }: Order): Code => codes.at(-1)!;

const newCode = (seconds = QUOTE_SECONDS): Code => ({
  sessionId: randomUUID(),
  paymentId: randomUUID(),
  token: randomBytes(24).toString("base64url"),
  from: Date.now(),
  until: Date.now() + seconds * 1000,
});

export type MerchantOrderStore = ReturnType<typeof createMerchantOrderStore>;

export function createMerchantOrderStore({
  keep,
  mainChain,
}: Pick<ServiceContext, "keep" | "mainChain">) {
  const saved = keep<Order[]>("merchant", () => []);
  const addressOn = (network: Network) => mainChain(network).serviceAddress("merchant");
  const find = (isMatch: (order: Order) => boolean) => saved.value.find(isMatch);
  const change = (id: string, members: Partial<Order>) =>
    saved.set(saved.value.map((order) => (order.id === id ? { ...order, ...members } : order)));

  const paymentsOf = ({ network, memo }: Order): Transaction[] => {
    const inHex = Buffer.from(memo).toString("hex");
    const owner = addressOn(network);
    return mainChain(network)
      .historyOf(owner)
      .filter((tx) => tx.memo === inHex && tx.outputs.some((coin) => coin.owner === owner));
  };

  /** Whether the payment has the right amount and was made while a quote was valid. */
  const isValidPayment = (order: Order, { outputs, timestamp }: Transaction): boolean => {
    const owner = addressOn(order.network);
    const { asset } = assetOf(order);
    const paid = outputs
      .filter((coin) => coin.owner === owner && coin.asset === asset)
      .reduce((sum, coin) => sum + coin.amount, 0n);
    const isInTime = order.codes.some(({ from, until }) => from <= timestamp && timestamp < until);
    return paid === amountRawOf(order) && isInTime;
  };

  return {
    addressOn,
    all: () => saved.value,
    find,
    change,
    paymentsOf,
    add({ seconds, ...order }: NewOrder): Order {
      if (!isPayable(order)) throw new ChainError("invalid", "This amount can't be paid.");
      const id = `M-${randomBytes(5).toString("hex").toUpperCase()}`;
      const added: Order = {
        ...order,
        id,
        memo: `Order ${id}`,
        codes: [newCode(seconds)],
        notices: [],
        changes: {},
      };
      saved.set([...saved.value, added]);
      return added;
    },
    /** Adds a QR code with a new quote. */
    renew: ({ id, codes }: Order, seconds?: number) =>
      change(id, { codes: [...codes, newCode(seconds)] }),
    expire: ({ id, codes }: Order) =>
      change(id, { codes: codes.map((code) => ({ ...code, until: Date.now() })) }),
    statusOf(order: Order): OrderStatus {
      const [payment, ...others] = paymentsOf(order);
      const isOver = codeOf(order).until <= Date.now();
      if (!payment) {
        const [now, later] = order.submission
          ? (["confirming", "review_required"] as const)
          : (["awaiting_payment", "expired"] as const);
        return { state: isOver ? later : now, settlement: null };
      }
      const { txid, height, timestamp } = payment;
      if (others.length > 0 || !isValidPayment(order, payment)) {
        return { state: "review_required", txid, settlement: null };
      }
      if (height === undefined) return { state: "confirming", txid, settlement: null };
      const acceptedAt = new Date(timestamp).toISOString();
      return { state: "completed", txid, settlement: { acceptedTxids: [txid], acceptedAt } };
    },
  };
}
