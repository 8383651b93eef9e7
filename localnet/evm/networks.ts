// The EVM chains of the local network. On Ethereum and BNB Smart Chain, tokens have the same addresses as on the public
// networks.
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { type EvmChain, createEvmChain } from "./chain";
import { deployExchange } from "./exchange";
import type { Genesis, GenesisToken } from "./genesis";
import { DEPLOYER, LIQUIDITY_POOLS, VEXA_CONTRACTS, VEXA_TOKENS } from "./vexaContracts";

/**
 * `more` is spread last, so its fields win: with `onBsc`, the contract becomes "Token" and the
 * decimals 18, while name and symbol stay.
 */
const usdt = (address: string, more: Partial<GenesisToken> = {}): GenesisToken => ({
  address,
  contract: "SilentToken",
  name: "Tether USD",
  symbol: "USDT",
  decimals: 6,
  ...more,
});
/**
 * The version ends up in the token's storage, and `onBsc` doesn't replace it, so it's "2" on every
 * chain that uses this.
 */
const usdc = (address: string, more: Partial<GenesisToken> = {}): GenesisToken => ({
  address,
  contract: "PermitToken",
  name: "USD Coin",
  symbol: "USDC",
  decimals: 6,
  version: "2",
  ...more,
});
/** On BNB Smart Chain, dollar tokens have 18 decimals and plain contracts. */
const onBsc = { contract: "Token", decimals: 18 } as const;

/** Forwards coins, so that histories contain internal transfers. */
export const PAYOUT = "0x00000000000000000000000000000000000a0001";
/** The v1 relay's contract for gasless transfers. */
export const GASLESS_RELAY = "0x00000000000000000000000000000000000a0002";
export const TRANSFER_FORWARDER = "0x00000000000000000000000000000000000a0003";
export const SWAP_FORWARDER = "0x00000000000000000000000000000000000a0004";
/** Receives coins that are swapped for another chain's. */
export const VAULT_ROUTER = "0x00000000000000000000000000000000000a0005";

const { WKELV_STAKE, VEXA_STAKE, CVXVEXA, REWARDS_VAULT, BRIDGE, LIQUIDITY_MANAGER } =
  VEXA_CONTRACTS;

/** The layer-2 chain's own tokens: its wrapped coin, wrapped KELV, and a dollar token. */
const vexaTokens = (dollar: string): GenesisToken[] => [
  {
    address: VEXA_TOKENS.ZIRED,
    contract: "WrappedCoin",
    name: "Wrapped VEXA",
    symbol: "ZIRED",
    decimals: 18,
    holders: [DEPLOYER, VEXA_STAKE, REWARDS_VAULT, LIQUIDITY_MANAGER],
  },
  {
    address: VEXA_TOKENS.WKELV,
    contract: "Token",
    name: "Wrapped KELV",
    symbol: "WKELV",
    decimals: 18,
    holders: [DEPLOYER, WKELV_STAKE, BRIDGE],
  },
  {
    address: VEXA_TOKENS.DORU,
    contract: "Token",
    name: `${dollar} Token`,
    symbol: dollar,
    decimals: 6,
    holders: [DEPLOYER],
  },
];

/**
 * These get code and balances in the first block just like `tokens`, but `tokenAddress` doesn't
 * search them. Each agent starts with a share of its `lpToken`, since it has to give them out.
 */
const vexaReceipts: GenesisToken[] = [
  {
    address: CVXVEXA,
    contract: "Token",
    name: "Convex VEXA",
    symbol: "cvxVEXA",
    decimals: 18,
    holders: [WKELV_STAKE],
  },
  ...LIQUIDITY_POOLS.map(({ symbol, decimals, agent, lpToken }) => ({
    address: lpToken,
    contract: "Token" as const,
    name: `Bridge liquidity in ${symbol}`,
    symbol: `lp${symbol}`,
    decimals,
    holders: [agent],
  })),
];

/**
 * `firstBlockOf` writes each value to the storage slot of its index, so the order here must match
 * the contract's variables. Pool and agent point to each other from the first block, with no
 * transaction to link them. The agent's last slot is the factor from the token's base units to 18
 * decimals: 1 for WKELV, and 10 ** 12 for DORU with its 6 decimals. The cast hides misspelled
 * contract names from the type checker.
 */
const liquidityContracts = Object.fromEntries(
  LIQUIDITY_POOLS.flatMap(({ token, decimals, agent, pool, lpToken }) => [
    [pool, { contract: "LiquidityPool", slots: [token, agent] }],
    [agent, { contract: "LiquidityAgent", slots: [pool, lpToken, 10n ** BigInt(18 - decimals)] }],
  ]),
) as NonNullable<Genesis["others"]>;

/**
 * `as const` keeps the contract names as literals, so that `satisfies` below can check them
 * against the compiled contracts.
 */
const others = {
  [PAYOUT]: "Payout",
  [GASLESS_RELAY]: "GaslessRelay",
  [TRANSFER_FORWARDER]: "TransferForwarder",
  [SWAP_FORWARDER]: "SwapForwarder",
} as const;
/**
 * Only Ethereum and BNB Smart Chain get the router; `vexa` spreads the plain `others`.
 */
const withRouter = { ...others, [VAULT_ROUTER]: "VaultRouter" } as const;

/**
 * Both networks have the same addresses and differ only in the dollar token's name and symbol and
 * in the bridge's code. `deployExchange` fills its pools from the shares that `vexaTokens` gives
 * to `DEPLOYER`, so that account must stay a holder of all three tokens. Setting `deploy` also
 * makes `firstBlockOf` give it coins.
 */
const vexa = (dollar: string, bridge: "MainBridge" | "TestBridge") => ({
  tokens: vexaTokens(dollar),
  receipts: vexaReceipts,
  others: {
    ...others,
    ...liquidityContracts,
    [WKELV_STAKE]: "WkelvStake",
    [VEXA_STAKE]: "VexaStake",
    [REWARDS_VAULT]: "RewardsVault",
    [BRIDGE]: bridge,
    [LIQUIDITY_MANAGER]: "LiquidityManager",
  } as NonNullable<Genesis["others"]>,
  deploy: deployExchange,
});

/**
 * `satisfies` requires a main and a test genesis for each chain, yet keeps the exact keys, from
 * which `EvmNetworkName` is derived. `createEvmChains` goes through these keys too, so an entry
 * added here gets its chains without further changes.
 */
export const EVM_NETWORKS = {
  ethereum: {
    main: {
      chainId: 1,
      symbol: "ETH",
      tokens: [
        usdt("0xdac17f958d2ee523a2206206994597c13d831ec7"),
        usdc("0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48"),
      ],
      others: withRouter,
    },
    test: {
      chainId: 11_155_111,
      symbol: "ETH",
      tokens: [
        usdt("0x26977ff02482931e2e18a9ccdb4270af741bdb81"),
        usdc("0xc73d5dfa4d5e1ddda906df9f53984b2d73f5a067"),
      ],
      others: withRouter,
    },
  },
  bsc: {
    main: {
      chainId: 56,
      symbol: "BNB",
      tokens: [
        usdt("0x55d398326f99059ff775485246999027b3197955", onBsc),
        usdc("0x8ac76a51cc950d9822d68b83fe1ad97b32cd580d", onBsc),
      ],
      others: withRouter,
    },
    test: {
      chainId: 97,
      symbol: "BNB",
      tokens: [
        usdt("0x9a9161d665e881d3e446dfbe454688525ffa1822", onBsc),
        usdc("0x33c56601d47a8c7b753655ac266d29cd321b838c", onBsc),
      ],
      others: withRouter,
    },
  },
  vexa: {
    main: { chainId: 44_001, symbol: "VEXA", ...vexa("DORU", "MainBridge") },
    test: { chainId: 44_005, symbol: "tVEXA", ...vexa("DORUs", "TestBridge") },
  },
} as const satisfies Record<string, Record<Network, Genesis>>;

export type EvmNetworkName = keyof typeof EVM_NETWORKS;

/**
 * The symbol must match exactly, including case. The layer-2 chain's dollar token is "DORU" on
 * main but "DORUs" on test, so "DORU" gives undefined there.
 */
export const tokenAddress = (
  chain: EvmNetworkName,
  net: Network,
  symbol: string,
): string | undefined =>
  EVM_NETWORKS[chain][net].tokens.find((token: GenesisToken) => token.symbol === symbol)?.address;

export type EvmChains = (chain: EvmNetworkName, net: Network) => EvmChain;

/**
 * Creates both networks of every chain right away, not on first use. Each call makes a new set, so
 * callers that should see the same chains must share one returned function.
 */
export function createEvmChains({
  journal,
  atEnd,
  weather,
}: Pick<ServiceContext, "journal" | "atEnd" | "weather">): EvmChains {
  const createChain = (name: EvmNetworkName, net: Network) => {
    const chain = createEvmChain(`${name}-${net}`, EVM_NETWORKS[name][net], journal, weather);
    // `end` is handed over without its object, so it must not depend on `this`.
    atEnd(chain.end);
    return chain;
  };
  const chains = new Map(
    (Object.keys(EVM_NETWORKS) as EvmNetworkName[]).map((name) => [
      name,
      { main: createChain(name, "main"), test: createChain(name, "test") },
    ]),
  );
  // The lookup can't fail, since the map has an entry for every `EvmNetworkName`.
  return (name, net) => chains.get(name)![net];
}
