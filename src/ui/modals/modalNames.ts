/** Names of the sheets that one component opens and another renders. */
export const MODAL_NAMES = {
  LANGUAGE: "language",
  COLOR_MODE: "colorMode",
  NETWORK_SETTINGS: "networkSettings",
  SELECT_NETWORK: "selectNetwork",
  SELECT_ASSETS: "selectAssets",
  SELECT_ACCOUNT: "selectAccount",
  VERIFY_PASSCODE: "verifyPasscode",
  VERIFY_BIOMETRIC: "verifyBiometric",
  VERIFY_TX_GATE: "verifyTxGate",
  VERIFY_SECOND_FACTOR: "verifySecondFactor",
  VERIFY_TWO_FACTOR_SENDS_GATE: "verifyTwoFactorSendsGate",
  PAYMENT_CONFIRM: "paymentConfirm",
  ORDER_DETAILS: "orderDetails",
  NVT_SETTINGS: "nvtSettings",
  NVT_BUY_PROMPT: "nvtBuyPrompt",
  SELECT_VEXA_ACCOUNT: "selectVexaAccount",
  SELECT_OTHER_ASSETS_ACCOUNT: "selectOtherAssetsAccount",
  SWAP_SELECT_CHAIN: "swapSelectChain",
  SWAP_SELECT_TOKEN: "swapSelectToken",
  SWAP_SELECT_NVT: "swapSelectNvt",
  TRADE_SELECT_PAY_TOKEN: "tradeSelectPayToken",
  TRADE_SELECT_PAYMENT: "tradeSelectPayment",
} as const;

/**
 * A union of the values, not of the keys: "colorMode" is a name, "COLOR_MODE" isn't. It depends on
 * `as const` above, without which the values would widen to `string` and any text would pass. A
 * new entry extends the type and so what the modal store accepts.
 */
export type ModalName = (typeof MODAL_NAMES)[keyof typeof MODAL_NAMES];
