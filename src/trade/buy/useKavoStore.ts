// What the screens of the buy service share as long as the app runs. Requests don't take their account from here: each
// is made for a `BuyOwner`.
import { create } from "zustand";
import type { PaymentCurrency } from "./purchaseOptions";

type State = {
  /** There is news of an order: the list reads them all once more. */
  isNotified: boolean;
  setIsNotified: (isNotified: boolean) => void;
  /** The detector root key of the account that prices were last read for. */
  headerKey: string;
  setHeaderKey: (headerKey: string) => void;
  paymentCurrencies: readonly PaymentCurrency[];
  setPaymentCurrencies: (paymentCurrencies: readonly PaymentCurrency[]) => void;
  getPaymentCurrencyById: (id: string | undefined) => PaymentCurrency | undefined;
};

export const useKavoStore = create<State>()((set, get) => ({
  isNotified: false,
  setIsNotified: (isNotified) => set({ isNotified }),
  headerKey: "",
  setHeaderKey: (headerKey) => set({ headerKey }),
  paymentCurrencies: [],
  setPaymentCurrencies: (paymentCurrencies) => set({ paymentCurrencies }),
  getPaymentCurrencyById: (id) => get().paymentCurrencies.find((currency) => currency.id === id),
}));
