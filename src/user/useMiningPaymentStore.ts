// Passes payments between the miner shop's checkout page and the payment screens. This store is kept only in memory.
// What must survive a restart is in the recovery records.
import { create } from "zustand";

/** A payment that the checkout page requests from the wallet. */
export type MerchantPayRequest = {
  source: "webview";
  orderId: string;
  to: string;
  /** "KELV" or a token's symbol. */
  tokenName: string;
  identifier?: string;
  /** In coins or tokens. */
  amount: string;
  expiredTime: string;
  /** A URL on the shop's origin, with a query that identifies the payment. */
  returnUrl: string;
  /** If it's missing, the payment review uses the order ID. */
  memo?: string;
  merchantOrigin: string;
  /** The network mode and the account's address at the time of the request. */
  networkMode: string;
  accountAddress?: string;
};

export type MiningPaymentResult = {
  /** The URL that the checkout page loads next. */
  returnUrl: string;
  txHash: string;
  tokenName: string;
  /** Whether the checkout page has loaded `returnUrl`. */
  returnPageReady?: boolean;
};

type MiningPaymentState = {
  pendingRequest: MerchantPayRequest | null;
  successResult: MiningPaymentResult | null;
  setPendingRequest: (request: MerchantPayRequest | null) => void;
  setSuccessResult: (result: MiningPaymentResult | null) => void;
  /** Does nothing unless `txHash` matches the current result. */
  markReturnPageReady: (txHash: string) => void;
  clear: () => void;
};

export const useMiningPaymentStore = create<MiningPaymentState>()((set) => ({
  pendingRequest: null,
  successResult: null,
  setPendingRequest: (pendingRequest) => set({ pendingRequest }),
  setSuccessResult: (successResult) => set({ successResult }),
  markReturnPageReady: (txHash) =>
    set(({ successResult }) =>
      successResult?.txHash === txHash
        ? { successResult: { ...successResult, returnPageReady: true } }
        : {},
    ),
  clear: () => set({ pendingRequest: null, successResult: null }),
}));
