// What is to be done when the transfer that the transfer relay carries out is a swap's deposit.
import type { SwapDepositHandler } from "@/otherassets/relays/orderHandlers";
import { refreshTransferEligibility } from "@/otherassets/relays/transfer/refreshTransferEligibility";
import { makeRequestSigner } from "../relay/requestSigning";
import { notifySwapDeposit } from "../relay/swapRelayClient";
import { refreshKnownDeposits } from "./useKnownDeposit";
import { useSwapDepositNoteStore } from "./useSwapDepositNoteStore";

export const swapDepositHandler: SwapDepositHandler = {
  async notify({ networkMode, swapId, txHash, privateKey }) {
    // The relay carries out transfers on EVM chains alone.
    const signer = privateKey ? makeRequestSigner(false, privateKey) : undefined;
    await notifySwapDeposit(networkMode, swapId, txHash, signer);
  },
  async onRequestEnded({ networkMode, swapId }, end) {
    // The request is removed once the note is on the device.
    if (end.state === "paid" && swapId) {
      await useSwapDepositNoteStore.getState().write(networkMode, swapId, end.txHash);
    }
    void refreshKnownDeposits();
    void refreshTransferEligibility();
  },
};
