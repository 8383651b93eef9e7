// Whether an order can still be paid, and whether its deposit is in flight. A signed deposit that the relay doesn't
// know about may or may not have arrived.
import { entryOf } from "@/base/collections/entriesByName";
import {
  isThorchainAwaitingCoinDeposit,
  isThorchainTerminalStatus,
  type ThorchainOrder,
} from "../relay/thorchainOrder";
import {
  type ThorchainCoinDepositRecord,
  attemptHashesOf,
  useThorchainDepositStore,
} from "./useThorchainDepositStore";

type Deposit = ThorchainCoinDepositRecord | undefined;

export const depositOfOrder = (orderId: string | undefined): Deposit =>
  entryOf(useThorchainDepositStore.getState().deposits, orderId);

/** Whether the order shows a deposit that this device didn't make, such as one from the user's other device. */
const hasForeignDeposit = ({ legs }: Pick<ThorchainOrder, "legs">, deposit: Deposit): boolean => {
  const own = deposit ? attemptHashesOf(deposit) : [];
  return !!legs?.thorchain?.some(({ deposit_tx_hash: hash }) => hash && !own.includes(hash));
};

export const canExecuteThorchainCoinDeposit = (
  order: Pick<ThorchainOrder, "kind" | "status" | "legs">,
  deposit: Deposit,
): boolean =>
  order.kind === "tovi_buy" &&
  !deposit?.submitted &&
  !hasForeignDeposit(order, deposit) &&
  (deposit !== undefined || isThorchainAwaitingCoinDeposit(order.status));

/** Once its order has ended, a deposit that never arrived and that the wallet gave up on is no longer in flight. */
export const isThorchainCoinDepositInFlight = (deposit: Deposit, orderStatus: string): boolean =>
  deposit !== undefined &&
  !deposit.submitted &&
  !(isThorchainTerminalStatus(orderStatus) && deposit.isGivenUp && !deposit.isSent);

export const thorchainSettledDepositHash = (deposit: Deposit): string | undefined =>
  deposit?.submitted ? deposit.txHash : undefined;

/**
 * Marks the order's saved deposit as known to the relay if the order shows it. Pass the order as the relay sent it,
 * since the cached copy may show what only this device knows.
 */
export function noteShownDeposit({ id, legs }: Pick<ThorchainOrder, "id" | "legs">): void {
  const deposit = depositOfOrder(id);
  if (!deposit || deposit.submitted) return;
  const shown = legs?.thorchain?.find(
    ({ deposit_tx_hash: hash }) => hash && attemptHashesOf(deposit).includes(hash),
  );
  const hash = shown?.deposit_tx_hash;
  if (hash) useThorchainDepositStore.getState().markSubmitted(id, hash);
}
