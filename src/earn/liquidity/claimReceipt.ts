import { type Hex, parseEventLogs, type TransactionReceipt } from "viem";
import { LiquidityManagerAbi } from "../contracts/liquidityAbis";

/** How the chain names the claim that a transaction has made. */
export const claimIdIn = ({ logs }: TransactionReceipt): Hex | undefined =>
  parseEventLogs({ abi: LiquidityManagerAbi, eventName: "ClaimRequested", logs })[0]?.args.orderId;
