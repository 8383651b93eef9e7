// What may still be done with an order of which a deposit is kept. All chains are alike here: a signed deposit that the
// relay doesn't know of may have arrived, or may not.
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

/** Somebody else's deposit, or one of an earlier device, as far as the order shows one. */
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

/** Once its order is over, one that the chain doesn't have is given up: it has never arrived. */
export const isThorchainCoinDepositInFlight = (deposit: Deposit, orderStatus: string): boolean =>
  deposit !== undefined &&
  !deposit.submitted &&
  !(isThorchainTerminalStatus(orderStatus) && deposit.isGivenUp && !deposit.isSent);

export const thorchainSettledDepositHash = (deposit: Deposit): string | undefined =>
  deposit?.submitted ? deposit.txHash : undefined;

/** `order`: as the relay has told it. */
export function noteShownDeposit({ id, legs }: Pick<ThorchainOrder, "id" | "legs">): void {
  const deposit = depositOfOrder(id);
  if (!deposit || deposit.submitted) return;
  const shown = legs?.thorchain?.find(
    ({ deposit_tx_hash: hash }) => hash && attemptHashesOf(deposit).includes(hash),
  );
  const hash = shown?.deposit_tx_hash;
  if (hash) useThorchainDepositStore.getState().markSubmitted(id, hash);
}
