// What the wallet asks of the two staking contracts, in the form that the chain's library takes.

const address = (name: string) => ({ name, type: "address" }) as const;
const amount = (name: string) => ({ name, type: "uint256" }) as const;
const time = (name: string) => ({ name, type: "uint64" }) as const;

/** Stakes of KELV, wrapped for this chain. */
export const WKELV_STAKE_ABI = [
  {
    type: "function",
    name: "getStakeInfo",
    stateMutability: "view",
    inputs: [address("user")],
    outputs: [
      {
        name: "",
        type: "tuple",
        internalType: "struct StakeInfo",
        components: [
          amount("amount"),
          amount("latestTime"),
          amount("endLockupTime"),
          amount("cvxVexaAmount"),
        ],
      },
    ],
  },
] as const;

/** Stakes of the chain's own coin in the form of a token. */
export const ZIRED_STAKE_ABI = [
  {
    type: "function",
    name: "getUserStakeData",
    stateMutability: "view",
    inputs: [address("user"), address("asset")],
    outputs: [
      amount("amount"),
      amount("weight"),
      amount("rewardDebt"),
      amount("rewards"),
      time("lockEnd"),
      time("lastStakeTime"),
    ],
  },
] as const;
