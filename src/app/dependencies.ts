import type { DependencyLoaders } from "@/base/dependencies/dependencies";

/**
 * Who gives a lower layer what it needs of a higher one. Nothing but `import()` may stand here: the start waits for it.
 */
export const DEPENDENCIES: DependencyLoaders = {
  derivedWallets: async () =>
    (await import("@/layer2/derived/ensureDerivedWallets")).ensureDerivedWallets,
  buyOrders: async () => (await import("@/trade/buy/paying/buyOrderOwner")).buyOrderOwner,
  swapDeposits: async () => (await import("@/swap/payment/swapDepositOwner")).swapDepositHandler,
  transferRepository: async () =>
    (await import("@/swap/thorchain/deposit/depositRepository")).thorchainDepositRepository,
  historyRows: async () =>
    (await import("@/swap/thorchain/history/receiveRows")).thorchainHistoryRows,
  paymentBooks: async () => [
    (await import("@/chain/payment/usePlainPaymentStore")).plainPaymentBook,
    (await import("@/payments/checkout/recovery")).merchantPaymentBook,
    (await import("@/swap/payment/useSwapNvtPaymentStore")).swapNvtPaymentBook,
    (await import("@/trade/buy/tovi/useToviBuyPaymentStore")).toviBuyPaymentBook,
  ],
};
