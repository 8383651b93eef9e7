// What to do when a transfer carried out by the transfer relay is a swap's deposit.
import type { SwapDepositHandler } from "@/otherassets/relays/orderHandlers";
import { refreshTransferEligibility } from "@/otherassets/relays/transfer/refreshTransferEligibility";
import { makeRequestSigner } from "../relay/requestSigning";
import { notifySwapDeposit } from "../relay/swapRelayClient";
import { refreshKnownDeposits } from "./useKnownDeposit";
import { useSwapDepositNoteStore } from "./useSwapDepositNoteStore";

export const swapDepositHandler: SwapDepositHandler = {
  async notify({ networkMode, swapId, txHash, privateKey }) {
    // Never Tron, since the transfer relay only works on EVM chains.
    const signer = privateKey ? makeRequestSigner(false, privateKey) : undefined;
    await notifySwapDeposit(networkMode, swapId, txHash, signer);
  },
  async onRequestEnded({ networkMode, swapId }, outcome) {
    // Wait for the note to be saved, since the request is removed right after this.
    if (outcome.state === "paid" && swapId) {
      await useSwapDepositNoteStore.getState().write(networkMode, swapId, outcome.txHash);
    }
    void refreshKnownDeposits();
    void refreshTransferEligibility();
  },
};
