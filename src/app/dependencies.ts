/*
 * Maps each name to a function that imports a module when called and picks the needed export from
 * it. Repeated calls get the same module instance, so the stores and handlers behind them stay
 * shared.
 */
import type { DependencyLoaders } from "@/base/dependencies/dependencies";

/**
 * Provides lower layers with what they need from higher ones. Load everything here with `import()`, since static
 * imports would delay startup.
 */
export const DEPENDENCIES: DependencyLoaders = {
  derivedWallets: async () =>
    (await import("@/layer2/derived/ensureDerivedWallets")).ensureDerivedWallets,
  buyOrders: async () => (await import("@/trade/buy/paying/buyOrderHandler")).buyOrderHandler,
  swapDeposits: async () => (await import("@/swap/payment/swapDepositHandler")).swapDepositHandler,
  transferRepository: async () =>
    (await import("@/swap/thorchain/deposit/depositRepository")).thorchainDepositRepository,
  historyRows: async () =>
    (await import("@/swap/thorchain/history/receiveRows")).thorchainHistoryRows,
  // The imports run one after another, and the list comes only when all have loaded: a single
  // failed import rejects the whole list.
  paymentStores: async () => [
    (await import("@/chain/payment/usePlainPaymentStore")).plainPaymentStore,
    (await import("@/payments/checkout/recovery")).merchantPaymentStore,
    (await import("@/swap/payment/useSwapNvtPaymentStore")).swapNvtPaymentStore,
    (await import("@/trade/buy/tovi/useToviBuyPaymentStore")).toviBuyPaymentStore,
  ],
};
