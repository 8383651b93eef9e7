// The EVM chains of the local network. Tokens stand at the addresses that they have on the public networks.
import type { Desk } from "../service";
import { type EvmChain, openEvmChain } from "./chain";
import type { Genesis, GenesisToken } from "./genesis";

export type Net = "main" | "test";

const usdt = (address: string, more: Partial<GenesisToken> = {}): GenesisToken => ({
  address,
  contract: "SilentToken",
  name: "Tether USD",
  symbol: "USDT",
  decimals: 6,
  ...more,
});
const usdc = (address: string, more: Partial<GenesisToken> = {}): GenesisToken => ({
  address,
  contract: "PermitToken",
  name: "USD Coin",
  symbol: "USDC",
  decimals: 6,
  version: "2",
  ...more,
});
/** Dollar tokens have 18 decimals and plain contracts on BNB Smart Chain. */
const onBsc = { contract: "Token", decimals: 18 } as const;

/** Passes coins on, so that histories hold internal transfers. */
export const PAYOUT = "0x00000000000000000000000000000000000a0001";
/** Of the first generation of gasless transfers. */
export const GASLESS_RELAY = "0x00000000000000000000000000000000000a0002";
export const TRANSFER_FORWARDER = "0x00000000000000000000000000000000000a0003";
export const SWAP_FORWARDER = "0x00000000000000000000000000000000000a0004";

/** The layer-2 chain's own tokens: its coin and KELV in the form of tokens, and a dollar. */
const vexaTokens = (dollar: string): GenesisToken[] => [
  {
    address: "0x00000000000000000000000000000000000b0001",
    contract: "Token",
    name: "Wrapped VEXA",
    symbol: "ZIRED",
    decimals: 18,
  },
  {
    address: "0x00000000000000000000000000000000000b0002",
    contract: "Token",
    name: "Wrapped KELV",
    symbol: "WKELV",
    decimals: 18,
  },
  {
    address: "0x00000000000000000000000000000000000b0003",
    contract: "Token",
    name: `${dollar} Token`,
    symbol: dollar,
    decimals: 6,
  },
];
const others = {
  [PAYOUT]: "Payout",
  [GASLESS_RELAY]: "GaslessRelay",
  [TRANSFER_FORWARDER]: "TransferForwarder",
  [SWAP_FORWARDER]: "SwapForwarder",
} as const;

export const EVM_NETWORKS = {
  ethereum: {
    main: {
      chainId: 1,
      symbol: "ETH",
      tokens: [
        usdt("0xdac17f958d2ee523a2206206994597c13d831ec7"),
        usdc("0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48"),
      ],
      others,
    },
    test: {
      chainId: 11_155_111,
      symbol: "ETH",
      tokens: [
        usdt("0x26977ff02482931e2e18a9ccdb4270af741bdb81"),
        usdc("0xc73d5dfa4d5e1ddda906df9f53984b2d73f5a067"),
      ],
      others,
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
      others,
    },
    test: {
      chainId: 97,
      symbol: "BNB",
      tokens: [
        usdt("0x9a9161d665e881d3e446dfbe454688525ffa1822", onBsc),
        usdc("0x33c56601d47a8c7b753655ac266d29cd321b838c", onBsc),
      ],
      others,
    },
  },
  vexa: {
    main: { chainId: 44_001, symbol: "VEXA", tokens: vexaTokens("DORU"), others },
    test: { chainId: 44_005, symbol: "tVEXA", tokens: vexaTokens("DORUs"), others },
  },
} as const satisfies Record<string, Record<Net, Genesis>>;

export type EvmNetworkName = keyof typeof EVM_NETWORKS;

/** A token as the remote configuration names it. */
export const tokenAddress = (chain: EvmNetworkName, net: Net, symbol: string): string | undefined =>
  EVM_NETWORKS[chain][net].tokens.find((token: GenesisToken) => token.symbol === symbol)?.address;

export type EvmChains = (chain: EvmNetworkName, net: Net) => EvmChain;

export function openEvmChains({ journal, atEnd }: Pick<Desk, "journal" | "atEnd">): EvmChains {
  const open = (name: EvmNetworkName, net: Net) => {
    const chain = openEvmChain(`${name}-${net}`, EVM_NETWORKS[name][net], journal);
    atEnd(chain.stop);
    return chain;
  };
  const chains = new Map(
    (Object.keys(EVM_NETWORKS) as EvmNetworkName[]).map((name) => [
      name,
      { main: open(name, "main"), test: open(name, "test") },
    ]),
  );
  return (name, net) => chains.get(name)![net];
}
