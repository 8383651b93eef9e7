import {
  broadcastCachedBitcoinTransfer,
  getBitcoinOutspend,
} from "../../chains/bitcoin/bitcoinBroadcast";
import { getBitcoinTransactionOutcome } from "../../chains/bitcoin/bitcoinHistory";
import type { ChainBroadcaster } from "../keptTransfer";
import { createOutputLook } from "./outputLook";

export const bitcoinBroadcaster: ChainBroadcaster = {
  expires: false,
  holdsUp: true,
  givenUpAfter: 600_000,
  look: createOutputLook({
    getOutcome: getBitcoinTransactionOutcome,
    getOutspend: getBitcoinOutspend,
  }),
  broadcast: async ({ sender, id, bytes, outpoints = [], mayBeInFlight }) => {
    await broadcastCachedBitcoinTransfer(sender.networkMode, {
      txid: id,
      hex: bytes,
      outpoints,
      mayBeInFlight,
    });
  },
};
