import { lazyOrderPlugin, type OrderPlugins } from "@/chain/payment/confirm/orderPlugin";

/** The plugin that handles each kind of order when it's paid. */
export const ORDER_PLUGINS: OrderPlugins = {
  merchant: lazyOrderPlugin(
    async () => (await import("@/payments/checkout/useMerchantPlugin")).useMerchantPlugin,
  ),
  pcQr: lazyOrderPlugin(async () => (await import("@/payments/pcQr/usePcQrPlugin")).usePcQrPlugin),
  bridge: lazyOrderPlugin(
    async () => (await import("@/earn/bridge/useBridgePlugin")).useBridgePlugin,
  ),
  cardFunding: lazyOrderPlugin(
    async () => (await import("@/card/funding/useFundingPlugin")).useFundingPlugin,
  ),
  buy: lazyOrderPlugin(
    async () => (await import("@/trade/buy/tovi/useToviOrderPlugin")).useToviOrderPlugin,
  ),
};
