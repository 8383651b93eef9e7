import { broadcastCachedSolanaTransfer } from "../../chains/solana/solanaBroadcast";
import { getSolanaTransactionOutcome } from "../../chains/solana/solanaOutcome";
import { getSolanaFinalizedBlockHeight } from "../../chains/solana/solanaReads";
import type { ChainBroadcaster } from "../keptTransfer";
import { findingOf } from "./outcomeFinding";

export const solanaBroadcaster: ChainBroadcaster = {
  expires: true,
  blocksNext: true,
  checkStatus: async ({ sender, id, lastValidBlockHeight }) =>
    findingOf(await getSolanaTransactionOutcome(sender.networkMode, id, lastValidBlockHeight)),
  isOverdue: async ({ sender, lastValidBlockHeight = Infinity }) =>
    (await getSolanaFinalizedBlockHeight(sender.networkMode)) > lastValidBlockHeight,
  broadcast: async ({ sender, id, bytes, lastValidBlockHeight = Infinity, mayBeInFlight }) => {
    await broadcastCachedSolanaTransfer(sender.networkMode, {
      signature: id,
      serialized: bytes,
      lastValidBlockHeight,
      submittedSignature: null,
      mayBeInFlight,
    });
  },
};
