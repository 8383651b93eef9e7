import { airdrops } from "./services/airdrops";
import { announcements } from "./services/announcements";
import { appVersion } from "./services/appVersion";
import { bitcoin } from "./services/bitcoin";
import { bridgeLiquidity } from "./services/bridgeLiquidity";
import { bridgePage } from "./services/bridgePage";
import { bridgeRelay } from "./services/bridgeRelay";
import { buy } from "./services/buy";
import { card } from "./services/card";
import { chainStatistics } from "./services/chainStatistics";
import { cloudFolder } from "./services/cloudFolder";
import { connectRelay } from "./services/connectRelay";
import { dapp } from "./services/dapp";
import { evmNodes } from "./services/evmNodes";
import { explorer } from "./services/explorer";
import { frontPage } from "./services/frontPage";
import { gasData } from "./services/gasData";
import { gaslessRelay } from "./services/gaslessRelay";
import { keyRequest } from "./services/keyRequest";
import { legacyNode } from "./services/legacyNode";
import { mail } from "./services/mail";
import { mainChain } from "./services/mainChain";
import { merchant } from "./services/merchant";
import { minerFirmware } from "./services/minerFirmware";
import { miningPool } from "./services/miningPool";
import { nameService } from "./services/nameService";
import { node } from "./services/node";
import { payoutRegistration } from "./services/payoutRegistration";
import { prices } from "./services/prices";
import { publicChain } from "./services/publicChain";
import { remoteConfig } from "./services/remoteConfig";
import { sites } from "./services/sites";
import { solana } from "./services/solana";
import { supportChat } from "./services/supportChat";
import { swapRelay } from "./services/swapRelay";
import { thorchain } from "./services/thorchain";
import { trades } from "./services/trades";
import { transferRelay } from "./services/transferRelay";
import { tron } from "./services/tron";
import { tronRelay } from "./services/tronRelay";
import { vexaExchange } from "./services/vexaExchange";
import { vexaExplorer } from "./services/vexaExplorer";
import { vexaService } from "./services/vexaService";
import { vexaStaking } from "./services/vexaStaking";
import { weather } from "./services/weather";
import { zcash } from "./services/zcash";

/**
 * Every service is a function that registers its routes and returns its commands for tests, each with at most one
 * argument. The command `show` of `announcements` is `control.announcements.show(...)` in the same process and POST
 * /net/_control/announcements/show from outside.
 */
export const services = {
  airdrops,
  announcements,
  appVersion,
  bitcoin,
  bridgeLiquidity,
  bridgePage,
  bridgeRelay,
  buy,
  card,
  chainStatistics,
  cloudFolder,
  connectRelay,
  dapp,
  evmNodes,
  explorer,
  frontPage,
  gasData,
  gaslessRelay,
  keyRequest,
  legacyNode,
  mail,
  mainChain,
  merchant,
  minerFirmware,
  miningPool,
  nameService,
  node,
  payoutRegistration,
  prices,
  publicChain,
  remoteConfig,
  sites,
  solana,
  supportChat,
  swapRelay,
  thorchain,
  trades,
  transferRelay,
  tron,
  tronRelay,
  vexaExchange,
  vexaExplorer,
  vexaService,
  vexaStaking,
  weather,
  zcash,
};
