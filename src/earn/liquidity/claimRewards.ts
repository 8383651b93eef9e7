// Rewards for what has been lent to the bridge are paid in two steps: the first freezes them on the chain, the second
// pays them once the service has proved the claim. What is frozen is remembered until it is paid, also over a restart:
// the next press goes on from there. Load this module only where something is claimed: the chain's library is large.
import { wait } from "@/base/async/wait";
import { getBridgeLiquidityAddresses } from "../contracts/addresses";
import { LiquidityManagerAbi } from "../contracts/liquidityAbis";
import type { Write } from "../write/contractWrite";
import { WriteFailure } from "../write/writeFailure";
import type { EarnAccount } from "../write/writeNote";
import { claimIn } from "./claimReceipt";
import { fetchProof } from "./liquidityService";
import type { BridgeLiquidityPool } from "./pool";
import { claimsOf, type RewardClaim, useRewardClaimStore } from "./useRewardClaimStore";

const TRIES = 20;
const PAUSE_MS = 3000;
/** In ms: then the chain pays a claim no more. */
const ENDS_AFTER = 24 * 60 * 60 * 1000;
/** With these the chain says that there is nothing to pay any more. */
const OVER = ["OrderNotFound", "InvalidOrderState", "OrderConfirmationExpired"];

async function proofOf(pool: BridgeLiquidityPool, claim: RewardClaim): Promise<string> {
  let last: Awaited<ReturnType<typeof fetchProof>> = "no answer";
  for (let tries = 0; tries < TRIES; tries += 1) {
    last = await fetchProof(pool, claim);
    if (typeof last === "object") return last.proof;
    await wait(PAUSE_MS);
  }
  if (last === "no proof" && Date.now() - claim.claimedAt > ENDS_AFTER) {
    useRewardClaimStore.getState().remove(claim.orderId);
  }
  throw new WriteFailure("Failed to get proof from verify API");
}

export async function claimRewards(
  account: EarnAccount,
  write: Write,
  pool: BridgeLiquidityPool,
  amount: bigint,
): Promise<void> {
  await useRewardClaimStore.persist.whenLoaded();
  const manager = {
    address: getBridgeLiquidityAddresses(account.networkMode).lmAddress,
    abi: LiquidityManagerAbi,
  };
  const findClaim = () =>
    claimsOf(useRewardClaimStore.getState().claims, account).find(
      ({ poolId }) => poolId === pool.id,
    );
  if (!findClaim()) {
    const receipt = await write({
      step: "claim",
      isLast: false,
      ...manager,
      functionName: "claimRewards",
      args: [BigInt(pool.chainId), pool.lpaContract, account.address, amount],
      books: { kind: "rewardClaim", poolId: pool.id },
    });
    if (!claimIn(receipt)) throw new WriteFailure("orderId not found in claim receipt");
  }
  const claim = findClaim();
  if (!claim) throw new WriteFailure("orderId not found in claim receipt");
  const proof = await proofOf(pool, claim);
  try {
    await write({
      step: "confirm",
      ...manager,
      functionName: "confirmRewards",
      args: [claim.orderId, proof],
      books: { kind: "rewardPaid", claimId: claim.orderId },
    });
  } catch (failure) {
    const { contractError = "" } = failure as WriteFailure;
    if (OVER.includes(contractError)) useRewardClaimStore.getState().remove(claim.orderId);
    throw failure;
  }
}
