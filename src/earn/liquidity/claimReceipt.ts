import { type Hex, parseEventLogs, type TransactionReceipt } from "viem";
import { LiquidityManagerAbi } from "../contracts/liquidityAbis";

/** The chain's ID for the claim that a transaction created. */
export const claimIdIn = ({ logs }: TransactionReceipt): Hex | undefined =>
  parseEventLogs({ abi: LiquidityManagerAbi, eventName: "ClaimRequested", logs })[0]?.args.orderId;
