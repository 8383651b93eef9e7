// A bridge order as the device keeps it, and all that follows from it.
import { bn } from "@/base/amounts/decimal";
import { getOrderTimeoutSecs } from "../contracts/terms";

export type BridgeDirection = "KELV_TO_WKELV" | "WKELV_TO_KELV";

export type BridgeOrderRecord = {
  /** On the layer-2 chain its number; else "kelv-" and the time of its making. */
  orderId: string;
  direction: BridgeDirection;
  /** In coins, as typed. */
  amount: string;
  /** The bridge's treasury on the main chain, or the order's own address on the layer-2 chain. */
  depositAddress: string;
  /** Who pays the KELV, or who gets it. */
  norvaneAddress: string;
  vexaAddress: string;
  networkMode: string;
  /** In ms. */
  createdAt: number;
  /** Of its making; empty where no transaction made it. */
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

/** As it begins: it waits for its deposit. */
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

/** By the number that the contract gives. */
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

/** Waits for its deposit. */
export const needsAction = ({ status, depositTxHash }: BridgeOrderRecord): boolean =>
  status === "pending" && !depositTxHash;

/** When an order on the chain takes no deposit any more. */
export const depositDeadlineOf = ({ amount, createdAt }: BridgeOrderRecord): number =>
  createdAt + Number(getOrderTimeoutSecs(bn(amount).toNumber())) * 1000;

/** `isPending`: a payment or a refund of it has no outcome yet. */
export const mayContinue = (order: BridgeOrderRecord, isPending: boolean, now = Date.now()) =>
  needsAction(order) &&
  !isPending &&
  (order.direction === "KELV_TO_WKELV"
    ? order.orderId.startsWith("kelv-")
    : now < depositDeadlineOf(order));

/** Its deposit never came, and is not taken any more. */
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
