import {
  broadcastCachedZcashTransfer,
  getZcashOutspend,
  hasZcashTransferExpired,
} from "../../chains/zcash/zcashBroadcast";
import { getZcashTransactionOutcome } from "../../chains/zcash/zcashHistory";
import type { ChainBroadcaster } from "../keptTransfer";
import { createUtxoStatusCheck } from "./utxoStatusCheck";

export const zcashBroadcaster: ChainBroadcaster = {
  expires: true,
  blocksNext: true,
  checkStatus: createUtxoStatusCheck({
    getOutcome: getZcashTransactionOutcome,
    getOutspend: getZcashOutspend,
    hasExpired: ({ sender, id, expiryHeight = Infinity }) =>
      hasZcashTransferExpired(sender.networkMode, { txid: id, expiryHeight }),
  }),
  broadcast: async ({ sender, id, bytes, outpoints = [], expiryHeight = Infinity, ...rest }) => {
    await broadcastCachedZcashTransfer(sender.networkMode, {
      txid: id,
      hex: bytes,
      outpoints,
      expiryHeight,
      mayBeInFlight: rest.mayBeInFlight,
    });
  },
};
