// The addresses of the layer-2 chain's contracts, the same on mainnet and testnet. Build tools read this file too, and
// so does every test when it starts, so it must not import anything.

export const VEXA_TOKENS = {
  ZIRED: "0x00000000000000000000000000000000000b0001",
  WKELV: "0x00000000000000000000000000000000000b0002",
  DORU: "0x00000000000000000000000000000000000b0003",
};

/** contracts/Staking.sol contains some of these addresses too, and contracts/Vexa.sol some of the tokens'. */
export const VEXA_CONTRACTS = {
  WKELV_STAKE: "0x00000000000000000000000000000000000b0011",
  VEXA_STAKE: "0x00000000000000000000000000000000000b0012",
  CVXVEXA: "0x00000000000000000000000000000000000b0013",
  REWARDS_VAULT: "0x00000000000000000000000000000000000b0014",
  BRIDGE: "0x00000000000000000000000000000000000b0021",
  LIQUIDITY_MANAGER: "0x00000000000000000000000000000000000b0030",
};

/** The bridge's pools. For each token that a pool takes in, its agent gives out one `lpToken`. */
export const LIQUIDITY_POOLS = [
  {
    symbol: "WKELV",
    token: VEXA_TOKENS.WKELV,
    decimals: 18,
    agent: "0x00000000000000000000000000000000000b0031",
    pool: "0x00000000000000000000000000000000000b0032",
    lpToken: "0x00000000000000000000000000000000000b0033",
  },
  {
    symbol: "DORU",
    token: VEXA_TOKENS.DORU,
    decimals: 6,
    agent: "0x00000000000000000000000000000000000b0041",
    pool: "0x00000000000000000000000000000000000b0042",
    lpToken: "0x00000000000000000000000000000000000b0043",
  },
];

/** An account that only deploys the exchange, so that the exchange's contracts always get the same addresses. */
export const DEPLOYER = "0x00000000000000000000000000000000000d0001";
/** In order of deployment. */
export const EXCHANGE = {
  FACTORY: "0x24f41a7903c3f68ecac69be0310ba42078523642",
  SWAP_ROUTER: "0xbce782277ccc5ddf86c1d858472c17746e60205b",
  QUOTER_V2: "0xed44e116ac6ce28043c6d8d2938c0ab9b8b68860",
  POSITION_MANAGER: "0xba31ef16ddb8d23187513c4b48088468287a2f49",
};

const formatSetting = (contracts: Record<string, string>) =>
  Object.entries(contracts)
    .map(([name, address]) => `${name}=${address}`)
    .join(" ");

const bridge = {
  BRIDGE: VEXA_CONTRACTS.BRIDGE,
  BRIDGE_WKELV: VEXA_TOKENS.WKELV,
  BRIDGE_POOL: VEXA_CONTRACTS.BRIDGE,
};

/**
 * Settings for an app that uses the local network. No other app may use them, since on another chain, these addresses
 * could belong to a stranger.
 */
export const localVexaSettings = {
  EXPO_PUBLIC_VEXA_CONTRACTS_MAINNET: formatSetting(bridge),
  EXPO_PUBLIC_VEXA_CONTRACTS_TESTNET: formatSetting({
    ...bridge,
    ...VEXA_TOKENS,
    ...EXCHANGE,
    WKELVSTAKE: VEXA_CONTRACTS.WKELV_STAKE,
    STAKED_VEXA: VEXA_CONTRACTS.VEXA_STAKE,
    REWARDS_VAULT: VEXA_CONTRACTS.REWARDS_VAULT,
    CVXVEXA: VEXA_CONTRACTS.CVXVEXA,
    STAKING_ZIRED: VEXA_TOKENS.ZIRED,
    STAKING_WKELV: VEXA_TOKENS.WKELV,
    LIQUIDITY_MANAGER: VEXA_CONTRACTS.LIQUIDITY_MANAGER,
  }),
};
