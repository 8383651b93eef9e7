import type { ServerConfig } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import {
  getVexaChainByNetworkMode,
  getVexaExplorerApiUrl,
  isResolvedVexaChainId,
  resolveVexaNetwork,
  VEXA_NETWORK_CONFIG,
} from "./vexaNetwork";

const { MAIN_NET, TEST_NET_2 } = VEXA_NETWORK_CONFIG;

test.each([
  ["MAIN_NET", null, MAIN_NET],
  ["TEST_NET_2", undefined, TEST_NET_2],
  ["Home", {}, TEST_NET_2],
  [
    "Home",
    { TEST_NET: { chainId: 2 ** 53, chainName: " \n", symbol: " own ", rpcUrl: "https://r" } },
    { ...TEST_NET_2, symbol: "own", defaultRpcUrl: "https://r" },
  ],
  ["MAIN_NET", { TEST_NET: { chainId: 7 }, MAIN_NET: { chainId: 2.5 } }, MAIN_NET],
  ["MAIN_NET", { MAIN_NET: { chainId: 50_000 } }, { ...MAIN_NET, chainId: 50_000 }],
])(
  "the layer-2 chain of %p uses only the valid values of the configuration %j",
  (networkMode, VexaNetworkConfig, network) => {
    const config = VexaNetworkConfig && { VexaNetworkConfig };
    expect(resolveVexaNetwork(networkMode, config)).toEqual(network);
    expect(isResolvedVexaChainId(network.chainId, config)).toBe(true);
    expect(isResolvedVexaChainId(1, config)).toBe(false);
  },
);

describe("the layer-2 contracts", () => {
  const NAMES = ["WKELV_STAKE", "ZIRED_STAKE", "ZIRED", "WKELV", "DORU"];
  const LOWER = "0x9858effd232b4033e47d90003d41ec34ecaeda94";
  const CHECKSUMMED = "0x9858EfFD232B4033E47d90003D41EC34EcaEda94";
  const contracts = Object.fromEntries(NAMES.map((name) => [`${name}_ADDRESS_TESTNET`, LOWER]));
  const configure = (config: ServerConfig | null) =>
    useServerConfigStore.setState({ serverConfig: config });

  test("come from the configuration, with their checksum", () => {
    configure({ contracts, VexaNetworkConfig: { TEST_NET: { explorerUrl: "https://e" } } });
    expect(getVexaChainByNetworkMode("Home")).toMatchObject({
      id: 44_005,
      contracts: { WVEXASTAKE: { address: CHECKSUMMED }, DORU: { address: CHECKSUMMED } },
      testnet: true,
    });
    expect(getVexaExplorerApiUrl("TEST_NET_2")).toBe("https://e/api/v2");
  });

  test.each([
    ["none of them", null, "WKELV_STAKE_ADDRESS_TESTNET"],
    ["all but one", { ...contracts, DORU_ADDRESS_TESTNET: "" }, "DORU_ADDRESS_TESTNET"],
    ["an invalid one", { ...contracts, ZIRED_ADDRESS_TESTNET: LOWER.slice(0, -2) }, "is invalid"],
  ])("no client is created if the configuration has %s", (_, named, message) => {
    configure(named && { contracts: named });
    expect(() => createVexaClient("TEST_NET_2")).toThrow(message);
  });
});
