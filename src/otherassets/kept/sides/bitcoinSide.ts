import {
  broadcastCachedBitcoinTransfer,
  getBitcoinOutspend,
} from "../../chains/bitcoin/bitcoinBroadcast";
import { getBitcoinTransactionOutcome } from "../../chains/bitcoin/bitcoinHistory";
import type { ChainSide } from "../keptTransfer";
import { createOutputLook } from "./outputSide";

export const bitcoinSide: ChainSide = {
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
