import { ENV_CONFIG } from "../config/env";
import { getTextNetworkMode } from "../config/networkModes";
import {
  getAppIdByNetworkMode,
  getBaseURLByNetworkMode,
  getBaseURLRegisterAddressByNetworkMode,
  getBuyKelvBaseURL,
  getChainStatisticsBaseURL,
  getExplorerURLByNerworkMode,
  getSuperNodePlusBaseURLByNetworkMode,
  getVexaServiceBaseURL,
} from "./endpoints";
import { getInformationURL, isValidUrl } from "./urls";

const home = {
  name: "Home",
  appID: "00aa11bb",
  rpcUrl: "https://node.home",
  nnsUrl: "https://names.home",
  explorerUrl: "https://explorer.home",
};
const bare = { ...home, name: "Bare", appID: "", rpcUrl: "", nnsUrl: "", explorerUrl: "" };
const E = ENV_CONFIG;

test.each([
  [getAppIdByNetworkMode, E.APP_ID_MAIN_NET, E.APP_ID_TEST_NET_2, home.appID],
  [getBaseURLByNetworkMode, E.API_URL_MAIN_NET, E.API_URL_TEST_NET_2, home.rpcUrl],
  [
    getSuperNodePlusBaseURLByNetworkMode,
    E.API_URL_MAINNET_NODE_RPC,
    E.API_URL_TESTNET2_NODE_RPC,
    home.rpcUrl,
  ],
  [
    getBaseURLRegisterAddressByNetworkMode,
    E.NORVANE_NAME_SERVICE_API_URL_MAIN_NET,
    E.NORVANE_NAME_SERVICE_API_URL_TEST_NET,
    home.nnsUrl,
  ],
  [
    getExplorerURLByNerworkMode,
    E.EXPLORER_URL_MAIN_NET,
    E.EXPLORER_URL_TEST_NET_2,
    home.explorerUrl,
  ],
])(
  "%p returns a user-added network's own value, or else the mainnet's",
  (lookUp, main, test, own) => {
    const ask = (mode: string) => lookUp(mode, [bare, home]);
    expect(["MAIN_NET", "TEST_NET_2", "Home", "Bare", "Gone"].map(ask)).toEqual([
      main,
      test,
      own,
      main,
      main,
    ]);
  },
);

test("user-added networks use built-in URLs for services that they can't have themselves", () => {
  expect(getChainStatisticsBaseURL("Home")).toBe(E.API_URL_MAINNET_PQNORVANE_CHAIN);
  expect(getBuyKelvBaseURL("Home")).toBe(E.API_URL_MAINNET_BUY_KELV);
  expect(getVexaServiceBaseURL("Home")).toBe(E.VEXA_SERVICE_URL_TESTNET);
  expect(["MAIN_NET", "TEST_NET_2", "Home"].map(getTextNetworkMode)).toEqual([
    "Mainnet",
    "Testnet2",
    "Home",
  ]);
});

test.each([
  ["https://node.home", "https://node.home", "/"],
  ["http://node.home:8100/net/third?x=1", "http://node.home:8100", "/net/third/"],
])("%s is split into its origin and path", (url, baseURL, path) => {
  expect(getInformationURL(url)).toEqual({ baseURL, path });
});

test.each([
  ["https://node.home/v1", true],
  ["FTP://files.home", true],
  ["http://", false],
  ["https://node home", false],
  ["mailto:a@b.c", false],
  ["https://[::1", false],
  ["javascript:alert(1)", false],
])("%p is a valid URL: %p", (text, valid) => {
  expect(isValidUrl(text)).toBe(valid);
});
