import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { RequestEnd } from "./saved/requestOutcome";
import type { SavedRequest } from "./saved/savedRequest";

/** Hears how a saved request has ended, before it is removed; its removal waits for the listener. */
type EndListener = (request: SavedRequest, end: RequestEnd) => void | Promise<void>;

/** What those who pay through the relays want to be told. */
export type RelayJoins = {
  markBuyOrderPaid: (buyOrderId: string, txHash: string, network: OtherAssetsNetwork) => void;
  /** Never rejects. Without a key the notice goes unsigned. */
  notifySwapDeposit: (deposit: {
    networkMode: string;
    swapId: string;
    txHash: string;
    privateKey: string | undefined;
  }) => Promise<void>;
  onBuyOrderRequestEnded: EndListener;
  onSwapRequestEnded: EndListener;
};

let joins: Partial<RelayJoins> = {};

/** Handed in at start: the relays lie below those who pay through them. */
export const setRelayJoins = (given: Partial<RelayJoins>): void => {
  joins = { ...joins, ...given };
};

export const relayJoins = (): Partial<RelayJoins> => joins;
