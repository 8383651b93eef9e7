import { useKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { bridgeFlows, unsettledSteps } from "../write/writeNote";
import type { BridgeOrderRecord } from "./order";
import { useDepositNoteStore } from "./useDepositNoteStore";

/** Returns a function that checks whether an order's deposit or refund has no outcome yet. */
export function useIsOrderPending(): (order: BridgeOrderRecord) => boolean {
  const notes = useDepositNoteStore((state) => state.notes);
  const kept = useKeptTransfers();
  return ({ orderId, vexaAddress: address, networkMode }) =>
    notes.some((note) => note.orderId === orderId) ||
    [bridgeFlows.deposit(orderId), bridgeFlows.refund(orderId)].some(
      (flow) => unsettledSteps(kept, { address, networkMode }, flow).length > 0,
    );
}
