/** The buy service identifies its currencies by chain ID and symbol, as other external services do. */
export {
  getOtherAssetsMatch as getTradePaymentMatch,
  hasEnoughOtherAssetsBalance as hasEnoughTradeBalance,
} from "@/otherassets/assets/paymentMatch";
