// Chain IDs from the remote configuration. They keep a signature for one chain from being valid on another, so an ID
// that's invalid or listed for two chains isn't used.
import type { NetworkMode } from "./networkModes";
import { type EvmNetwork, isEvmNetwork, SUPPORTED_OTHER_ASSETS_NETWORK } from "./otherAssets";
import type { ServerConfig } from "./serverConfig";

const { ETHEREUM, TRON, BSC } = SUPPORTED_OTHER_ASSETS_NETWORK;
type ConfiguredChain = EvmNetwork | typeof TRON | "norvane";
const CONFIGURED_CHAINS: readonly ConfiguredChain[] = [
  ...Object.values(SUPPORTED_OTHER_ASSETS_NETWORK).filter(
    (network) => isEvmNetwork(network) || network === TRON,
  ),
  "norvane",
];

type EvmIds = Record<EvmNetwork, number>;

/** The official IDs of the EVM chains. */
export const EVM_CHAIN_IDS: Record<NetworkMode, Partial<Record<string, number>>> = {
  MAIN_NET: { [ETHEREUM]: 1, [BSC]: 56 } satisfies EvmIds,
  TEST_NET_2: { [ETHEREUM]: 11_155_111, [BSC]: 97 } satisfies EvmIds,
};

type Config = ServerConfig | null | undefined;

const isChainId = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0;

/**
 * Chains whose ID comes from the remote configuration. On user-added networks, they never have one, so nothing that
 * needs a chain ID can be signed there.
 */
export const isConfiguredChain = (network: string): network is ConfiguredChain =>
  CONFIGURED_CHAINS.some((chain) => chain === network);

export function getConfiguredChainId(
  config: Config,
  networkMode: NetworkMode,
  network: string,
): number | undefined {
  if (!isConfiguredChain(network)) return undefined;
  const ids = Object.hasOwn(EVM_CHAIN_IDS, networkMode)
    ? config?.chainId?.[networkMode]
    : undefined;
  const id = ids?.[network];
  if (!isChainId(id) || (id === 0 && network !== "norvane")) return undefined;
  const isShared = CONFIGURED_CHAINS.some((other) => other !== network && ids?.[other] === id);
  return isShared ? undefined : id;
}

export const getConfiguredChain = (
  config: Config,
  networkMode: NetworkMode,
  chainId: number | undefined,
): ConfiguredChain | undefined =>
  isChainId(chainId)
    ? CONFIGURED_CHAINS.find(
        (chain) => getConfiguredChainId(config, networkMode, chain) === chainId,
      )
    : undefined;

/** The configured ID, if it's also the official one. Throws for configured chains that aren't EVM chains. */
export function getConfiguredEVMChainId(
  config: Config,
  networkMode: NetworkMode,
  network: string,
): number | undefined {
  const id = getConfiguredChainId(config, networkMode, network);
  if (id === undefined) return undefined;
  const known = EVM_CHAIN_IDS[networkMode]?.[network];
  if (known === undefined) throw new Error("UNSUPPORTED_CHAIN");
  return id === known ? id : undefined;
}
