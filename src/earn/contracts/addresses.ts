// The addresses of the contracts for trading and earning. Those from the remote configuration are looked up at each
// call, since it may change. A malformed address counts as undefined and isn't replaced by another one.
import { isEvmAddress, withEvmChecksum } from "@/base/addresses/evmAddress";
import { ENV_CONFIG } from "@/base/config/env";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { resolveVexaNetwork } from "@/base/network/vexaNetwork";

export type ContractAddress = `0x${string}`;
type Addresses<Names extends readonly string[]> = Partial<Record<Names[number], ContractAddress>>;

/** All networks except mainnet use the testnet of the layer-2 chain. */
export const isTestnet = (networkMode: NetworkMode): boolean =>
  networkMode !== DEFAULT_NETWORK_MODE.MAIN_NET;

const parseContractAddress = (text: string | undefined): ContractAddress | undefined =>
  text && isEvmAddress(text) ? (withEvmChecksum(text) as ContractAddress) : undefined;

/** "NAME=0x… OTHER=0x…" */
const parseSetting = (setting: string): Partial<Record<string, string>> =>
  Object.fromEntries(setting.split(/[\s,]+/).map((pair) => pair.split("=")));

const SETTINGS = {
  main: parseSetting(ENV_CONFIG.VEXA_CONTRACTS_MAINNET),
  test: parseSetting(ENV_CONFIG.VEXA_CONTRACTS_TESTNET),
};

/** Set when the app was built. */
const builtIn = (name: string, networkMode: NetworkMode): ContractAddress | undefined =>
  parseContractAddress(SETTINGS[isTestnet(networkMode) ? "test" : "main"][name]);

const configured = (key: string): string | undefined =>
  useServerConfigStore.getState().serverConfig?.contracts?.[key] || undefined;

const EXCHANGE = [
  "ZIRED",
  "WKELV",
  "DORU",
  "SWAP_ROUTER",
  "POSITION_MANAGER",
  "FACTORY",
  "QUOTER_V2",
] as const;
export type SwapContractAddresses = Addresses<typeof EXCHANGE>;

const findAddresses = <const Names extends readonly string[]>(
  names: Names,
  find: (name: Names[number]) => ContractAddress | undefined,
) => Object.fromEntries(names.map((name) => [name, find(name)])) as Addresses<Names>;

/** On mainnet, the addresses come from the remote configuration. On the testnet, they're set when the app is built. */
export const getSwapContractAddresses = (networkMode: NetworkMode): SwapContractAddresses =>
  findAddresses(EXCHANGE, (name) =>
    isTestnet(networkMode)
      ? builtIn(name, networkMode)
      : parseContractAddress(configured(`${name}_ADDRESS_MAINNET`)),
  );

/**
 * The contracts that the pool statistics read. Unlike elsewhere, those set when the app was built are also used on
 * mainnet, if the remote configuration has none.
 */
export const getPoolStatsAddresses = (networkMode: NetworkMode) =>
  findAddresses(["FACTORY", "ZIRED", "DORU"], (name) => {
    const text = isTestnet(networkMode) ? undefined : configured(`${name}_ADDRESS_MAINNET`);
    return text ? parseContractAddress(text) : builtIn(name, networkMode);
  });

const STAKING = [
  "WKELVSTAKE",
  "STAKED_VEXA",
  "REWARDS_VAULT",
  "ZIRED",
  "WKELV",
  "CVXVEXA",
] as const;
export type StakingContractAddresses = Addresses<typeof STAKING>;

/** On the testnet, staking may use different tokens than the exchange. */
const STAKING_SETTING: Partial<Record<string, string>> = {
  ZIRED: "STAKING_ZIRED",
  WKELV: "STAKING_WKELV",
};

export const getStakingContractAddresses = (networkMode: NetworkMode): StakingContractAddresses =>
  findAddresses(STAKING, (name) => {
    const isTest = isTestnet(networkMode);
    const text = configured(`${name}_ADDRESS_${isTest ? "TESTNET" : "MAINNET"}`);
    if (text) return parseContractAddress(text);
    return isTest ? builtIn(STAKING_SETTING[name] ?? name, networkMode) : undefined;
  });

export type BridgeV2Addresses = {
  bridgeContract?: ContractAddress;
  wkelvToken?: ContractAddress;
  poolContract?: ContractAddress;
};

export const getBridgeV2Addresses = (networkMode: NetworkMode): BridgeV2Addresses => ({
  bridgeContract: builtIn("BRIDGE", networkMode),
  wkelvToken: builtIn("BRIDGE_WKELV", networkMode),
  poolContract: builtIn("BRIDGE_POOL", networkMode),
});

/** On mainnet, new orders at the bridge's contract take no timeout. */
export const bridgeUsesTimeoutParam = (networkMode: NetworkMode): boolean => isTestnet(networkMode);

export function getBridgeLiquidityAddresses(networkMode: NetworkMode): {
  lmAddress?: ContractAddress;
} {
  const text = useServerConfigStore.getState().serverConfig?.bridgeLiquidityLmAddress;
  if (text !== undefined) return { lmAddress: parseContractAddress(text) };
  return {
    lmAddress: isTestnet(networkMode) ? builtIn("LIQUIDITY_MANAGER", networkMode) : undefined,
  };
}

export const getSwapChainId = (networkMode: NetworkMode): number =>
  resolveVexaNetwork(networkMode, useServerConfigStore.getState().serverConfig).chainId;
