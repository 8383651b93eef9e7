// A bridge order as it's saved on the device, and what can be done with it.
import { bn } from "@/base/amounts/decimal";
import { getOrderTimeoutSecs } from "../contracts/terms";

export type BridgeDirection = "KELV_TO_WKELV" | "WKELV_TO_KELV";

export type BridgeOrderRecord = {
  /**
   * The order's number on the layer-2 chain. For orders paid in KELV, "kelv-" and the time when the order was created.
   */
  orderId: string;
  direction: BridgeDirection;
  /** In coins, as typed. */
  amount: string;
  /** Where to pay: the bridge's treasury on the Norvane chain, or the order's own address on the layer-2 chain. */
  depositAddress: string;
  /** The address that pays or receives the KELV. */
  norvaneAddress: string;
  vexaAddress: string;
  networkMode: string;
  /** In ms. */
  createdAt: number;
  /** The transaction that created the order. Empty for orders paid in KELV. */
  txHash: string;
  status: string;
  statusUpdatedAt: number;
  depositTxHash?: string;
};

export type NewOrder = Pick<
  BridgeOrderRecord,
  "orderId" | "direction" | "amount" | "depositAddress" | "norvaneAddress"
> & { txHash?: string };

type Owner = Pick<BridgeOrderRecord, "vexaAddress" | "networkMode">;

/** A new order, which still needs its deposit. */
export const orderRecord = (
  order: NewOrder,
  owner: Owner,
  createdAt: number,
): BridgeOrderRecord => ({
  txHash: "",
  ...order,
  ...owner,
  createdAt,
  statusUpdatedAt: createdAt,
  status: "pending",
});

/** Indexed by the contract's status number. */
const STATUSES = [
  "pending",
  "locked",
  "minted",
  "complete",
  "refunded",
  "terminated",
  "burning",
  "released",
] as const;

export const contractStatusToOrderStatus = (status: number): string =>
  STATUSES[status] ?? "pending";

export const isOnChain = ({ orderId }: Pick<BridgeOrderRecord, "orderId">): boolean =>
  /^\d+$/.test(orderId);

export const isStopped = ({ status }: Pick<BridgeOrderRecord, "status">): boolean =>
  ["refunded", "terminated", "failed"].includes(status);

export const isOpen = (order: Pick<BridgeOrderRecord, "status">): boolean =>
  order.status !== "complete" && !isStopped(order);

/** The deposit hasn't been sent yet. */
export const needsAction = ({ status, depositTxHash }: BridgeOrderRecord): boolean =>
  status === "pending" && !depositTxHash;

/** When an order on the layer-2 chain stops accepting its deposit, in ms. */
export const depositDeadlineOf = ({ amount, createdAt }: BridgeOrderRecord): number =>
  createdAt + Number(getOrderTimeoutSecs(bn(amount).toNumber())) * 1000;

/** `isPending`: the order's payment or refund has no outcome yet. */
export const mayContinue = (order: BridgeOrderRecord, isPending: boolean, now = Date.now()) =>
  needsAction(order) &&
  !isPending &&
  (order.direction === "KELV_TO_WKELV"
    ? order.orderId.startsWith("kelv-")
    : now < depositDeadlineOf(order));

/** The deposit wasn't sent in time. */
export const isExpired = (order: BridgeOrderRecord, isPending: boolean): boolean =>
  order.direction === "WKELV_TO_KELV" &&
  needsAction(order) &&
  !isPending &&
  Date.now() >= depositDeadlineOf(order);

export const mayCancel = (order: BridgeOrderRecord): boolean =>
  isOnChain(order) && !["complete", "refunded", "terminated", "released"].includes(order.status);

export const STEPS = {
  KELV_TO_WKELV: ["depositPrepared", "sendKelv", "relayConfirmation", "wkelvMinted", "complete"],
  WKELV_TO_KELV: ["orderCreated", "transferWkelv", "processing", "releaseKelv", "complete"],
} as const;

const STEPS_DONE: Partial<Record<string, number>> = {
  locked: 3,
  burning: 3,
  minted: 4,
  released: 4,
  complete: 5,
};

export const stepsDone = ({ status, depositTxHash }: BridgeOrderRecord): number =>
  status === "pending" && depositTxHash ? 2 : (STEPS_DONE[status] ?? 1);
