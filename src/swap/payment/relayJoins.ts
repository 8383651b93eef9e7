// What the transfer relay tells when the transfer that it carries out is a swap's deposit.
import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { setRelayJoins } from "@/otherassets/relays/joins";
import { notifySwapDeposit } from "../relay/swapRelayClient";
import { refreshKnownDeposits } from "./useKnownDeposit";
import { useSwapDepositNoteStore } from "./useSwapDepositNoteStore";

/** Before a request can end. */
export function joinTransferRelay(): void {
  setRelayJoins({
    notifySwapDeposit: async ({ networkMode, swapId, txHash, privateKey }) => {
      // It carries out transfers on EVM chains alone.
      const { makeRequestSigner } = await import("../relay/requestSigning");
      const signer = privateKey ? makeRequestSigner(false, privateKey) : undefined;
      await notifySwapDeposit(networkMode, swapId, txHash, signer);
    },
    onSwapRequestEnded: async ({ networkMode, swapId }, end) => {
      // The request is removed once the note is on the device.
      if (end.state === "paid" && swapId) {
        await useSwapDepositNoteStore.getState().write(networkMode, swapId, end.txHash);
      }
      void refreshKnownDeposits();
      // It may have used the wallet's free approval up.
      const eligibility = [QUERY_KEYS.TRANSFER_GASLESS, "eligibility"];
      void queryClient.invalidateQueries({ queryKey: eligibility });
    },
  });
}
