// Between the miner shop's checkout page and the screens that pay. It is gone with the process; what must outlive that
// stands in the recovery records.
import { create } from "zustand";

/** What the checkout page asks the wallet to pay. */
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
  /** On the shop's origin; names the payment in its query. */
  returnUrl: string;
  /** Without it the payment carries the order's id. */
  memo?: string;
  merchantOrigin: string;
  /** Both as of the moment when the page asked. */
  networkMode: string;
  accountAddress?: string;
};

export type MiningPaymentResult = {
  /** What the checkout page loads next. */
  returnUrl: string;
  txHash: string;
  tokenName: string;
  /** It has loaded it. */
  returnPageReady?: boolean;
};

type MiningPaymentState = {
  pendingRequest: MerchantPayRequest | null;
  successResult: MiningPaymentResult | null;
  setPendingRequest: (request: MerchantPayRequest | null) => void;
  setSuccessResult: (result: MiningPaymentResult | null) => void;
  /** Does nothing for another transaction than the result's. */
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
