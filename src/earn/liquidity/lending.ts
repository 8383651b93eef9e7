// Adds liquidity to the bridge, and removes it. Load this module only where it's needed: it imports viem, which is
// large.
import { erc20Abi, type Hex } from "viem";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { BridgeLiquidityAbi } from "../contracts/liquidityAbis";
import { readTokenBalance } from "../wallet/tokenBalance";
import type { ReadContext } from "../wallet/useChainQuery";
import { ensureAllowance, type Write } from "../write/contractWrite";
import type { EarnAccount } from "../write/writeNote";
import type { BridgeLiquidityPool } from "./pool";

/** The wallet's balance of the token that a pool accepts. */
export async function readUnderlying({ client, address }: ReadContext, token: Hex) {
  const contract = { address: token, abi: erc20Abi } as const;
  const [balance, decimals, symbol] = await Promise.all([
    readTokenBalance(client, token, address),
    client.readContract({ ...contract, functionName: "decimals" }),
    client.readContract({ ...contract, functionName: "symbol" }),
  ]);
  return { balance, decimals, symbol };
}

/** The pool itself takes the deposit, not its agent, so the pool needs the allowance. */
export async function addLiquidity(
  account: EarnAccount,
  write: Write,
  { lpaContract, underlyingTokenAddress: token }: BridgeLiquidityPool,
  amount: bigint,
) {
  const spender = await createVexaClient(account.networkMode).readContract({
    address: lpaContract,
    abi: BridgeLiquidityAbi,
    functionName: "lpPool",
  });
  await ensureAllowance(account, write, { token, spender, amount, isUnlimited: true });
  await write({
    step: "deposit",
    address: lpaContract,
    abi: BridgeLiquidityAbi,
    functionName: "addLiquidity",
    args: [amount],
  });
}

export async function removeLiquidity(
  account: EarnAccount,
  write: Write,
  { lpaContract, lptokenAddress: token }: BridgeLiquidityPool,
  amount: bigint,
) {
  const allowance = { token, spender: lpaContract, amount, isUnlimited: true };
  await ensureAllowance(account, write, allowance);
  await write({
    step: "remove",
    address: lpaContract,
    abi: BridgeLiquidityAbi,
    functionName: "removeLiquidity",
    args: [amount],
  });
}
