// The remote configuration: which features are on, and where most services and contracts are. It comes from outside, so
// a field of the wrong type counts as missing, and all code that uses a field must work without it.
import {
  count,
  flag,
  listOf,
  mapOf,
  partialRecord,
  number,
  text,
  type Infer,
  type Schema,
} from "../validation/schemas";
import { getAppVersion } from "./appVersion";

/** An amount of zero or more, as a JSON number or a decimal string. */
const decimalSchema: Schema<number | string> = (value) => {
  if (typeof value === "string") return /^\d+(\.\d+)?$/.test(value) ? value : undefined;
  const amount = number(value);
  return amount !== undefined && amount >= 0 ? amount : undefined;
};

const vexaNetworkSchema = partialRecord({
  chainId: number,
  chainName: text,
  symbol: text,
  rpcUrl: text,
  explorerUrl: text,
});

const FIELDS = {
  /** Maps an app version, or version + "@android", to the features that are hidden in it. */
  hiddenFeaturesByVersion: mapOf(listOf(text)),
  navbarTabsV7: listOf(text),
  isNorvaneTabBannerVisible: flag,
  bannerImageUrl: text,
  bannerLinkUrl: text,
  supportChatScriptUrl: text,
  isDashboardVisible: flag,

  // User tokens
  isNVTEnabled: flag,
  nvtConfig: listOf(
    partialRecord({
      identifier: text,
      name: text,
      symbol: text,
      privacyType: text,
      isVisible: flag,
      allowBuy: flag,
      autoConsolidate: flag,
      isGaslessTriggerVisible: flag,
      /** In sub-units of the token. */
      fixedFee: count,
    }),
  ),
  isRegisterNVTBtnVisible: flag,
  isMintNVTBtnVisible: flag,
  DOLV_IDENTIFIER_MAINNET: text,
  DOLV_IDENTIFIER_TESTNET2: text,

  /** Fees in KELV. */
  defaultGasFee: decimalSchema,
  defaultGasFeeShielded: decimalSchema,

  // Services
  isKavoEnabledForDAZ: flag,
  /** In seconds. */
  orderDetailsPollingInterval: number,
  orderHistoryPollingInterval: number,
  swapLargeOrderThresholdTovi: decimalSchema,
  creditCardMainnetUrl: text,
  creditCardTestnetUrl: text,
  pavroMainnetUrl: text,
  pavroTestnetUrl: text,
  miningPurchaseUrl: text,
  isMiningFirmwareSyncVisible: flag,

  // Chains
  /** Maps each network mode and chain to the chain ID that the services use. */
  chainId: mapOf(mapOf(number)),
  VexaNetworkConfig: partialRecord({ MAIN_NET: vexaNetworkSchema, TEST_NET: vexaNetworkSchema }),
  contracts: mapOf(text),
  bridgeLiquidityLmAddress: text,

  otherAssets: partialRecord({
    ethMainnetRpcUrl: text,
    ethSepoliaRpcUrl: text,
    ethMainnetAlchemyRpcUrl: text,
    bscMainnetRpcUrl: text,
    bscTestnetRpcUrl: text,
    bscMainnetAlchemyRpcUrl: text,
    solanaMainnetRpcUrl: text,
    solanaDevnetRpcUrl: text,
    solanaMainnetAlchemyRpcUrl: text,
    tronMainnetRpcUrl: text,
    tronNileRpcUrl: text,
    tronMainnetTronGridRpcUrl: text,
    tronProApiKey: text,
    bitcoinMainnetApiUrl: text,
    bitcoinMainnetApiFallbackUrl: text,
    bitcoinSignetApiUrl: text,
    bitcoinSignetApiFallbackUrl: text,
    zcashMainnetApiUrl: text,
    zcashMainnetApiFallbackUrl: text,
    zcashTestnetApiUrl: text,
    zcashTestnetApiFallbackUrl: text,
    swapMainnetRelayUrl: text,
    swapTestnetRelayUrl: text,
    gaslessMainnetRelayUrl: text,
    gaslessTestnetRelayUrl: text,
    gaslessV2MainnetRelayUrl: text,
    gaslessV2TestnetRelayUrl: text,
    ethMainnetUsdtAddress: text,
    ethSepoliaUsdtAddress: text,
    ethMainnetUsdcAddress: text,
    ethSepoliaUsdcAddress: text,
    bscMainnetUsdtAddress: text,
    bscTestnetUsdtAddress: text,
    bscMainnetUsdcAddress: text,
    bscTestnetUsdcAddress: text,
    tronMainnetUsdtAddress: text,
    tronNileUsdtAddress: text,
    tronMainnetRelayForwarderV2Address: text,
    tronNileRelayForwarderV2Address: text,
    /** Symbols of the coins that the swap form offers for DOLV. */
    enableSwapToviList: listOf(text),
  }),
};

const serverConfigSchema = partialRecord(FIELDS);

export type ServerConfig = Infer<typeof serverConfigSchema>;

/** Returns only valid fields. Undefined if the response isn't a JSON object. */
export const parseServerConfig: Schema<ServerConfig> = serverConfigSchema;

/** Which configuration file to load. */
export type ServerConfigContext = { networkMode: string; usePreviewData: boolean };

/** Versions must match exactly. Features that are hidden only for Android are hidden in the browser, too. */
export function isFeatureHidden(
  config: ServerConfig | null | undefined,
  featureKey: string,
): boolean {
  const version = getAppVersion();
  return [version, `${version}@android`].some((name) =>
    config?.hiddenFeaturesByVersion?.[name]?.includes(featureKey),
  );
}
