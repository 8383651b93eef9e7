import { broadcastKeptTronTransfer } from "../../chains/tron/tronBroadcast";
import { getTronTransactionOutcome } from "../../chains/tron/tronOutcome";
import type { ChainBroadcaster } from "../keptTransfer";
import { findingOf } from "./outcomeFinding";

export const tronBroadcaster: ChainBroadcaster = {
  expires: true,
  blocksNext: false,
  checkStatus: async ({ sender, id, expiration = Infinity }) =>
    findingOf(await getTronTransactionOutcome(sender.networkMode, id, expiration)),
  broadcast: (transfer) => broadcastKeptTronTransfer(transfer.sender.networkMode, transfer),
};
