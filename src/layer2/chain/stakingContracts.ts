// The functions that read an account's stakes from the two staking contracts, in the format that viem needs.

const address = (name: string) => ({ name, type: "address" }) as const;
const amount = (name: string) => ({ name, type: "uint256" }) as const;
const time = (name: string) => ({ name, type: "uint64" }) as const;

/** For stakes of WKELV, which is KELV wrapped for this chain. */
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

/** For stakes of ZIRED, which is the chain's native coin wrapped as a token. */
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
