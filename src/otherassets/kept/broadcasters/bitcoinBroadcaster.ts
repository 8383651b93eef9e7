import {
  broadcastCachedBitcoinTransfer,
  getBitcoinOutspend,
} from "../../chains/bitcoin/bitcoinBroadcast";
import { getBitcoinTransactionOutcome } from "../../chains/bitcoin/bitcoinHistory";
import type { ChainBroadcaster } from "../keptTransfer";
import { createUtxoStatusCheck } from "./utxoStatusCheck";

export const bitcoinBroadcaster: ChainBroadcaster = {
  expires: false,
  blocksNext: true,
  givenUpAfter: 600_000,
  checkStatus: createUtxoStatusCheck({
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
