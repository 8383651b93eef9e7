// What the buy service's screens share until the app is closed. Requests take their account from a `BuyOwner`, not from
// here.
import { create } from "zustand";
import type { PaymentCurrency } from "./purchaseOptions";

type State = {
  /** Makes the list of orders refetch once. */
  isNotified: boolean;
  setIsNotified: (isNotified: boolean) => void;
  /** The detector root key of the account that prices were last fetched for. */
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
