// The build settings. Expo puts their values into the code at build time, so every
// `process.env.EXPO_PUBLIC_...` must stand here written out. What is not set points at the local network.
import { appOrigin } from "@/platform/appOrigin";
import { DOLV_IDENTIFIERS } from "./dolvIdentifiers";

const text = (value: string | undefined, fallback: string): string => value?.trim() || fallback;

const localNetwork = (
  appOrigin ?? text(process.env.EXPO_PUBLIC_LOCAL_NETWORK, "http://localhost:8100")
).replace(/\/+$/, "");

/** A base address, always without "/" at its end. */
const serviceUrl = (value: string | undefined, localPath: string): string =>
  text(value, `${localNetwork}/net${localPath}`).replace(/\/+$/, "");

/** A page of the maker's: none without a setting, but in the developers' build one of the local network. */
const siteUrl = (value: string | undefined, name: string): string =>
  text(value, process.env.EXPO_PUBLIC_LOCAL_SITES ? `${localNetwork}/net/sites/${name}` : "");

export const ENV_CONFIG = {
  // Node: single-account and public chain interface.
  API_URL_MAIN_NET: serviceUrl(process.env.EXPO_PUBLIC_API_URL_MAIN_NET, "/main/legacy"),
  API_URL_TEST_NET_2: serviceUrl(process.env.EXPO_PUBLIC_API_URL_TEST_NET_2, "/test/legacy"),
  // Node: JSON-RPC interface.
  API_URL_MAINNET_NODE_RPC: serviceUrl(
    process.env.EXPO_PUBLIC_API_URL_MAINNET_NODE_RPC,
    "/main/node",
  ),
  API_URL_TESTNET2_NODE_RPC: serviceUrl(
    process.env.EXPO_PUBLIC_API_URL_TESTNET2_NODE_RPC,
    "/test/node",
  ),
  NORVANE_NAME_SERVICE_API_URL_MAIN_NET: serviceUrl(
    process.env.EXPO_PUBLIC_NORVANE_NAME_SERVICE_API_URL_MAIN_NET,
    "/main/nns/v1",
  ),
  NORVANE_NAME_SERVICE_API_URL_TEST_NET: serviceUrl(
    process.env.EXPO_PUBLIC_NORVANE_NAME_SERVICE_API_URL_TEST_NET,
    "/test/nns/v1",
  ),
  EXPLORER_URL_MAIN_NET: serviceUrl(
    process.env.EXPO_PUBLIC_EXPLORER_URL_MAIN_NET,
    "/main/explorer",
  ),
  EXPLORER_URL_TEST_NET_2: serviceUrl(
    process.env.EXPO_PUBLIC_EXPLORER_URL_TEST_NET_2,
    "/test/explorer",
  ),
  API_URL_MAINNET_BUY_KELV: serviceUrl(
    process.env.EXPO_PUBLIC_API_URL_MAINNET_BUY_KELV,
    "/main/buy",
  ),
  API_URL_TESTNET2_BUY_KELV: serviceUrl(
    process.env.EXPO_PUBLIC_API_URL_TESTNET2_BUY_KELV,
    "/test/buy",
  ),
  // Chain statistics.
  API_URL_MAINNET_PQNORVANE_CHAIN: serviceUrl(
    process.env.EXPO_PUBLIC_API_URL_MAINNET_PQNORVANE_CHAIN,
    "/main/chain",
  ),
  API_URL_TESTNET2_PQNORVANE_CHAIN: serviceUrl(
    process.env.EXPO_PUBLIC_API_URL_TESTNET2_PQNORVANE_CHAIN,
    "/test/chain",
  ),
  VEXA_SERVICE_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_VEXA_SERVICE_URL_MAINNET,
    "/main/vexa-service",
  ),
  VEXA_SERVICE_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_VEXA_SERVICE_URL_TESTNET,
    "/test/vexa-service",
  ),
  // The layer-2 chain itself, where the remote configuration names nothing else.
  VEXA_RPC_URL_MAINNET: serviceUrl(process.env.EXPO_PUBLIC_VEXA_RPC_URL_MAINNET, "/main/vexa"),
  VEXA_RPC_URL_TESTNET: serviceUrl(process.env.EXPO_PUBLIC_VEXA_RPC_URL_TESTNET, "/test/vexa"),
  VEXA_EXPLORER_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_VEXA_EXPLORER_URL_MAINNET,
    "/main/vexa-explorer",
  ),
  VEXA_EXPLORER_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_VEXA_EXPLORER_URL_TESTNET,
    "/test/vexa-explorer",
  ),
  // Public block explorers of the other networks, for links to transactions.
  ETHEREUM_EXPLORER_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_ETHEREUM_EXPLORER_URL_MAINNET,
    "/main/explorers/ethereum",
  ),
  ETHEREUM_EXPLORER_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_ETHEREUM_EXPLORER_URL_TESTNET,
    "/test/explorers/ethereum",
  ),
  BSC_EXPLORER_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_BSC_EXPLORER_URL_MAINNET,
    "/main/explorers/bsc",
  ),
  BSC_EXPLORER_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_BSC_EXPLORER_URL_TESTNET,
    "/test/explorers/bsc",
  ),
  TRON_EXPLORER_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_TRON_EXPLORER_URL_MAINNET,
    "/main/explorers/tron",
  ),
  TRON_EXPLORER_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_TRON_EXPLORER_URL_TESTNET,
    "/test/explorers/tron",
  ),
  SOLANA_EXPLORER_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_SOLANA_EXPLORER_URL_MAINNET,
    "/main/explorers/solana",
  ),
  SOLANA_EXPLORER_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_SOLANA_EXPLORER_URL_TESTNET,
    "/test/explorers/solana",
  ),
  BITCOIN_EXPLORER_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_BITCOIN_EXPLORER_URL_MAINNET,
    "/main/explorers/bitcoin",
  ),
  BITCOIN_EXPLORER_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_BITCOIN_EXPLORER_URL_TESTNET,
    "/test/explorers/bitcoin",
  ),
  ZCASH_EXPLORER_URL_MAINNET: serviceUrl(
    process.env.EXPO_PUBLIC_ZCASH_EXPLORER_URL_MAINNET,
    "/main/explorers/zcash",
  ),
  ZCASH_EXPLORER_URL_TESTNET: serviceUrl(
    process.env.EXPO_PUBLIC_ZCASH_EXPLORER_URL_TESTNET,
    "/test/explorers/zcash",
  ),
  /** Folder of the remote configuration; test documents lie in the folder of the same name + "-test". */
  ADVERTISE_URL: serviceUrl(process.env.EXPO_PUBLIC_ADVERTISE_URL, "/app-data"),
  MEXC_BASE_URL: serviceUrl(process.env.EXPO_PUBLIC_MEXC_BASE_URL, "/mexc/api/v3"),
  COIN_GECKO_BASE_URL: serviceUrl(process.env.EXPO_PUBLIC_COIN_GECKO_BASE_URL, "/gecko/api/v3"),

  /** KELV at the exchange, priced in a dollar coin, and at the coin-price service. */
  KELV_TICKER_SYMBOL: text(process.env.EXPO_PUBLIC_KELV_TICKER_SYMBOL, "KELVUSDT"),
  KELV_COIN_ID: text(process.env.EXPO_PUBLIC_KELV_COIN_ID, "kelv"),

  APP_ID_MAIN_NET: text(process.env.EXPO_PUBLIC_APP_ID_MAIN_NET, "d41c07ab"),
  APP_ID_TEST_NET_2: text(process.env.EXPO_PUBLIC_APP_ID_TEST_NET_2, "6e0a93f5"),
  // The dollar token of each network, where the remote configuration names none.
  DOLV_IDENTIFIER_MAINNET: text(
    process.env.EXPO_PUBLIC_DOLV_IDENTIFIER_MAINNET,
    DOLV_IDENTIFIERS.main,
  ),
  DOLV_IDENTIFIER_TESTNET2: text(
    process.env.EXPO_PUBLIC_DOLV_IDENTIFIER_TESTNET2,
    DOLV_IDENTIFIERS.test,
  ),
  /** Sent where the single-account interface wants a signature; nothing is signed there. */
  REQUEST_SIGNATURE: "PLACEHOLDER, SIGNATURE FUNCTION NOT IMPLEMENTED",
  /**
   * Relying-party id of the cross-device passkey: the domain that the page is on, or that vouches for the
   * phone's app. Empty turns that passkey off.
   */
  PASSKEY_RP_ID: (process.env.EXPO_PUBLIC_PASSKEY_RP_ID ?? (appOrigin ? "localhost" : "")).trim(),
  /** All zeros: built outside the build scripts, which set it. */
  BUILD_COMMIT_HASH: text(process.env.EXPO_PUBLIC_BUILD_COMMIT_HASH, "0".repeat(40)),

  MINING_POOL_URL: serviceUrl(process.env.EXPO_PUBLIC_MINING_POOL_URL, "/mining-pool"),
  MINER_FIRMWARE_URL: serviceUrl(process.env.EXPO_PUBLIC_MINER_FIRMWARE_URL, "/miner-firmware"),
  /** Every installation has the same one. */
  MINER_FIRMWARE_TOKEN: text(process.env.EXPO_PUBLIC_MINER_FIRMWARE_TOKEN, "silverharbormapletree"),
  /** Page of the miner shop, whose orders the wallet trusts, where the remote configuration names none. */
  MINING_CHECKOUT_URL: text(process.env.EXPO_PUBLIC_MINING_CHECKOUT_URL, ""),

  // Where the next version of the app is to be had. What is not set is not offered.
  ANDROID_STORE_LINK: text(process.env.EXPO_PUBLIC_ANDROID_STORE_LINK, ""),
  ANDROID_STORE_PAGE: text(process.env.EXPO_PUBLIC_ANDROID_STORE_PAGE, ""),
  IOS_STORE_LINK: text(process.env.EXPO_PUBLIC_IOS_STORE_LINK, ""),
  IOS_STORE_PAGE: text(process.env.EXPO_PUBLIC_IOS_STORE_PAGE, ""),

  // The maker's pages that the settings lead to. What is not set is not offered.
  FOUNDATION_URL: siteUrl(process.env.EXPO_PUBLIC_FOUNDATION_URL, "foundation"),
  TELEGRAM_URL: siteUrl(process.env.EXPO_PUBLIC_TELEGRAM_URL, "telegram"),
  X_URL: siteUrl(process.env.EXPO_PUBLIC_X_URL, "x"),
  DISCORD_URL: siteUrl(process.env.EXPO_PUBLIC_DISCORD_URL, "discord"),
  LINKTREE_URL: siteUrl(process.env.EXPO_PUBLIC_LINKTREE_URL, "linktree"),
  /** Whom buyers write to when an order takes long. Without it nobody is named. */
  SUPPORT_EMAIL: text(
    process.env.EXPO_PUBLIC_SUPPORT_EMAIL,
    process.env.EXPO_PUBLIC_LOCAL_SITES ? "support@example.org" : "",
  ),

  // The connection with DApps. Without an address of one, the relay is the local network's.
  CONNECT_RELAY_URL: serviceUrl(
    process.env.EXPO_PUBLIC_CONNECT_RELAY_URL,
    "/connect-relay",
  ).replace(/^http/, "ws"),
  CONNECT_PROJECT_ID: text(process.env.EXPO_PUBLIC_CONNECT_PROJECT_ID, "0".repeat(32)),
  CONNECT_SITE_URL: text(process.env.EXPO_PUBLIC_CONNECT_SITE_URL, ""),
  CONNECT_SITE_ICON_URL: text(process.env.EXPO_PUBLIC_CONNECT_SITE_ICON_URL, ""),
  // Nodes for what DApps send, where the remote configuration names none.
  CONNECT_ETHEREUM_RPC_URL: text(process.env.EXPO_PUBLIC_CONNECT_ETHEREUM_RPC_URL, ""),
  CONNECT_BSC_TESTNET_RPC_URL: text(process.env.EXPO_PUBLIC_CONNECT_BSC_TESTNET_RPC_URL, ""),

  // Web apps of the layer-2 chain. What is not set is not offered.
  KELV_BRIDGE_URL_MAINNET: text(process.env.EXPO_PUBLIC_KELV_BRIDGE_URL_MAINNET, ""),
  KELV_BRIDGE_URL_TESTNET: text(process.env.EXPO_PUBLIC_KELV_BRIDGE_URL_TESTNET, ""),
  KELV_STAKING_URL_MAINNET: text(process.env.EXPO_PUBLIC_KELV_STAKING_URL_MAINNET, ""),
  KELV_STAKING_URL_TESTNET: text(process.env.EXPO_PUBLIC_KELV_STAKING_URL_TESTNET, ""),
  VEXA_STAKING_URL_MAINNET: text(process.env.EXPO_PUBLIC_VEXA_STAKING_URL_MAINNET, ""),
  VEXA_STAKING_URL_TESTNET: text(process.env.EXPO_PUBLIC_VEXA_STAKING_URL_TESTNET, ""),
  VEXA_SWAP_URL_MAINNET: text(process.env.EXPO_PUBLIC_VEXA_SWAP_URL_MAINNET, ""),
  VEXA_SWAP_URL_TESTNET: text(process.env.EXPO_PUBLIC_VEXA_SWAP_URL_TESTNET, ""),

  /**
   * The layer-2 chain's contracts that no remote configuration names, as in "BRIDGE=0x… FACTORY=0x…". There is no
   * default: on a real chain such an address may be a stranger's.
   */
  VEXA_CONTRACTS_MAINNET: text(process.env.EXPO_PUBLIC_VEXA_CONTRACTS_MAINNET, ""),
  VEXA_CONTRACTS_TESTNET: text(process.env.EXPO_PUBLIC_VEXA_CONTRACTS_TESTNET, ""),

  /** Host name that requests to the swap relay are signed for while no relay is configured. */
  SWAP_RELAY_DOMAIN: text(process.env.EXPO_PUBLIC_SWAP_RELAY_DOMAIN, ""),

  // Keys that the services expect of every installation. They tell apps apart and guard nothing.
  NODE_API_KEY: text(process.env.EXPO_PUBLIC_NODE_API_KEY, "quartzkey"),
  CHAIN_STATUS_API_KEY: text(process.env.EXPO_PUBLIC_CHAIN_STATUS_API_KEY, "brisk-gate"),
  PUBLIC_CHAIN_TOKEN: text(process.env.EXPO_PUBLIC_PUBLIC_CHAIN_TOKEN, "tromvix"),

  /** Host whose certificates are pinned, its subdomains included. Empty pins none. */
  PINNED_HOST: text(process.env.EXPO_PUBLIC_PINNED_HOST, ""),
  /** SHA-256 hashes of the accepted public keys in Base64, separated by commas. */
  PINNED_KEY_HASHES: text(process.env.EXPO_PUBLIC_PINNED_KEY_HASHES, ""),
} as const;
