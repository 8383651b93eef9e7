import { pluginOf, type OrderPlugins } from "@/chain/payment/confirm/orderPlugin";

/** Who answers for each kind of order when it is paid. */
export const ORDER_PLUGINS: OrderPlugins = {
  merchant: pluginOf(
    async () => (await import("@/payments/checkout/useMerchantPlugin")).useMerchantPlugin,
  ),
  pcQr: pluginOf(async () => (await import("@/payments/pcQr/usePcQrPlugin")).usePcQrPlugin),
  bridge: pluginOf(async () => (await import("@/earn/bridge/useBridgePlugin")).useBridgePlugin),
  cardFunding: pluginOf(
    async () => (await import("@/card/funding/useFundingPlugin")).useFundingPlugin,
  ),
  buy: pluginOf(
    async () => (await import("@/trade/buy/tovi/useToviOrderPlugin")).useToviOrderPlugin,
  ),
};
