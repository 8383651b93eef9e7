const named = <const N extends readonly string[]>(...names: N) =>
  Object.fromEntries(names.map((name) => [name, name])) as { [K in N[number]]: K };

/** First elements of query keys. Some features define their own instead. */
export const QUERY_KEYS = named(
  "USER_STATUS",
  "ACCOUNT_STATUS",
  "TRANSACTION_HISTORY",
  "CHAIN_TRANSACTION_HISTORY",
  "CHAIN_MEMPOOL",
  "GAS_FEE_NO_PARAMS",
  "CHAIN_SUMMARY",
  "CHAIN_STATUS",
  "REGISTER_ADDRESS",
  "GET_ADDRESS_BY_FINGERPRINT",
  "KELV_PRICE_MEXC",
  "KELV_PRICE_COIN_GECKO",
  "OTHER_ASSETS_PRICE_MEXC",
  "VEXA_ACCOUNT",
  "VEXA_TRANSACTIONS",
  "VEXA_TOKEN_BALANCES",
  "VEXA_TOKEN_TRANSFERS",
  "VEXA_TOKEN_DECIMALS",
  "VEXA_FEE",
  "VEXA_EARN",
  "NVT_LIST",
  "NVT_DETAIL",
  "NVT_TRANSACTION_HISTORY",
  "AIRDROP_INFO",
  "KAVO_PURCHASE_OPTIONS",
  "ORDER_HISTORY",
  "TRADE_BUY_ORDER_DETAILS",
  "SWAP",
  "SWAP_AIRDROP",
  "TRANSFER_GASLESS",
);

/** Queries whose successful results are saved on the device. */
export const PERSIST_KEYS: Partial<Record<string, true>> = {
  [QUERY_KEYS.REGISTER_ADDRESS]: true,
  [QUERY_KEYS.TRANSACTION_HISTORY]: true,
};
