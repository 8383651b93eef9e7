/** The buy service names its currencies by chain id and symbol, as other outside services do. */
export {
  getOtherAssetsMatch as getTradePaymentMatch,
  hasEnoughOtherAssetsBalance as hasEnoughTradeBalance,
} from "@/otherassets/assets/paymentMatch";
