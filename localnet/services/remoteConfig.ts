import { tokenAddress } from "../evm/networks";
import { EXCHANGE, VEXA_CONTRACTS, VEXA_TOKENS } from "../evm/vexaContracts";
import { dolvOf, SPONSOR_FEE } from "../mainChain/tokens";
import type { ServiceContext } from "../service";
import { TRON_FORWARDER, TRON_TOKENS } from "../tron/networks";

type Document = Record<string, unknown>;
type Name = "main" | "test" | "preview";

/** The main configuration also lists the testnet's token, since user-added networks use it. */
function tokenSettings(name: Name) {
  const settingsOf = (network: "main" | "test") => {
    const { identifier, name: tokenName, symbol, privacyType } = dolvOf(network);
    return {
      identifier,
      name: tokenName,
      symbol,
      privacyType,
      isVisible: network === (name === "main" ? "main" : "test"),
      allowBuy: true,
      autoConsolidate: true,
      isGaslessTriggerVisible: true,
      fixedFee: SPONSOR_FEE,
    };
  };
  return {
    DOLV_IDENTIFIER_MAINNET: dolvOf("main").identifier,
    DOLV_IDENTIFIER_TESTNET2: dolvOf("test").identifier,
    nvtConfig: [settingsOf("main"), settingsOf("test")],
  };
}

function vexaContracts() {
  const { WKELV_STAKE, VEXA_STAKE, REWARDS_VAULT, CVXVEXA } = VEXA_CONTRACTS;
  // Each of the two stakes has two names.
  const contracts = {
    ...VEXA_TOKENS,
    WKELV_STAKE,
    WKELVSTAKE: WKELV_STAKE,
    ZIRED_STAKE: VEXA_STAKE,
    STAKED_VEXA: VEXA_STAKE,
    REWARDS_VAULT,
    CVXVEXA,
  };
  const named = (suffix: string, list: Record<string, string>) =>
    Object.entries(list).map(([name, address]) => [`${name}_ADDRESS_${suffix}`, address]);
  return Object.fromEntries([
    ...named("MAINNET", { ...contracts, ...EXCHANGE }),
    ...named("TESTNET", contracts),
  ]) as Record<string, string>;
}

/** The configuration as long as no test has changed it. */
function defaultDocument(origin: string, shop: string, name: Name): Document {
  const main = (service: string) => `${origin}/net/main/${service}`;
  const test = (service: string) => `${origin}/net/test/${service}`;
  return {
    hiddenFeaturesByVersion: {},
    navbarTabsV7: ["Norvane", "Vexa", "Other Assets", "Zovid & Ivuv", "Mining", "Card"],
    isNVTEnabled: true,
    isRegisterNVTBtnVisible: true,
    isMintNVTBtnVisible: true,
    ...tokenSettings(name),
    isKavoEnabledForDAZ: true,
    isDashboardVisible: true,
    isMiningFirmwareSyncVisible: true,
    defaultGasFee: 0.02,
    defaultGasFeeShielded: 0.04,
    orderDetailsPollingInterval: 10,
    orderHistoryPollingInterval: 60,
    swapLargeOrderThresholdTovi: 10_000,
    miningPurchaseUrl: `${shop}/product/sarn-metal`,
    ...(name === "main" && {
      isNorvaneTabBannerVisible: true,
      bannerLinkUrl: `${shop}/product/sarn-metal`,
      bannerImageUrl: `${shop}/banner.svg`,
    }),
    supportChatScriptUrl: `${origin}/net/support-chat/widget.js`,
    creditCardMainnetUrl: main("card"),
    creditCardTestnetUrl: test("card"),
    pavroMainnetUrl: main("pavro"),
    pavroTestnetUrl: test("pavro"),
    chainId: {
      MAIN_NET: { ethereum: 1, "bnb-smart-chain": 56, tron: 728126428, norvane: 0 },
      TEST_NET_2: { ethereum: 11155111, "bnb-smart-chain": 97, tron: 3448148188, norvane: 2 },
    },
    VexaNetworkConfig: {
      MAIN_NET: { rpcUrl: main("vexa"), explorerUrl: main("vexa-explorer") },
      TEST_NET: { rpcUrl: test("vexa"), explorerUrl: test("vexa-explorer") },
    },
    contracts: vexaContracts(),
    bridgeLiquidityLmAddress: VEXA_CONTRACTS.LIQUIDITY_MANAGER,
    otherAssets: {
      ethMainnetRpcUrl: main("ethereum"),
      ethMainnetAlchemyRpcUrl: main("ethereum"),
      ethSepoliaRpcUrl: test("ethereum"),
      bscMainnetRpcUrl: main("bsc"),
      bscMainnetAlchemyRpcUrl: main("bsc"),
      bscTestnetRpcUrl: test("bsc"),
      solanaMainnetRpcUrl: main("solana"),
      solanaMainnetAlchemyRpcUrl: main("solana"),
      solanaDevnetRpcUrl: test("solana"),
      tronMainnetRpcUrl: main("tron"),
      tronMainnetTronGridRpcUrl: main("tron"),
      tronNileRpcUrl: test("tron"),
      bitcoinMainnetApiUrl: main("bitcoin"),
      bitcoinSignetApiUrl: test("bitcoin"),
      zcashMainnetApiUrl: main("zcash"),
      zcashTestnetApiUrl: test("zcash"),
      swapMainnetRelayUrl: main("swap-relay"),
      swapTestnetRelayUrl: test("swap-relay"),
      gaslessMainnetRelayUrl: main("gasless"),
      gaslessTestnetRelayUrl: test("gasless"),
      gaslessV2MainnetRelayUrl: main("gasless"),
      gaslessV2TestnetRelayUrl: test("gasless"),
      ethMainnetUsdtAddress: tokenAddress("ethereum", "main", "USDT"),
      ethMainnetUsdcAddress: tokenAddress("ethereum", "main", "USDC"),
      ethSepoliaUsdtAddress: tokenAddress("ethereum", "test", "USDT"),
      ethSepoliaUsdcAddress: tokenAddress("ethereum", "test", "USDC"),
      bscMainnetUsdtAddress: tokenAddress("bsc", "main", "USDT"),
      bscMainnetUsdcAddress: tokenAddress("bsc", "main", "USDC"),
      bscTestnetUsdtAddress: tokenAddress("bsc", "test", "USDT"),
      bscTestnetUsdcAddress: tokenAddress("bsc", "test", "USDC"),
      tronMainnetUsdtAddress: TRON_TOKENS.main,
      tronNileUsdtAddress: TRON_TOKENS.test,
      tronMainnetRelayForwarderV2Address: TRON_FORWARDER,
      tronNileRelayForwarderV2Address: TRON_FORWARDER,
      enableSwapToviList: ["BTC", "ETH", "BNB", "SOL", "TRX", "ZEC", "USDT", "USDC"],
    },
  };
}

export function remoteConfig({ route, keep, outsideOrigin }: ServiceContext) {
  const changes = keep<Record<Name, Document>>("remoteConfig", () => ({
    main: {},
    test: {},
    preview: {},
  }));
  const serve = (path: string, name: Name) =>
    route(`GET /net/${path}`, ({ origin }) => ({
      ...defaultDocument(origin, outsideOrigin(), name),
      ...changes.value[name],
    }));
  serve("app-data/ads/data.json", "main");
  serve("app-data-test/ads/data.json", "test");
  serve("app-data-test/ads/data-preview.json", "preview");
  return {
    /** Sets top-level fields of one configuration, until the next reset. */
    change: ({ document, members }: { document: Name; members: Document }) =>
      changes.set({
        ...changes.value,
        [document]: { ...changes.value[document], ...members },
      }),
  };
}
