// Rewards for providing liquidity to the bridge are paid in two steps. The first freezes them on the chain. The second
// pays them, once the service has supplied a proof of the claim. A claim is saved until it's paid or can't be paid
// anymore, even if the app is closed, and the next press continues it. Load this module only where it's needed: it
// imports viem, which is large.
import { wait } from "@/base/async/wait";
import { getBridgeLiquidityAddresses } from "../contracts/addresses";
import { LiquidityManagerAbi } from "../contracts/liquidityAbis";
import type { Write } from "../write/contractWrite";
import { WriteError } from "../write/writeErrors";
import type { EarnAccount } from "../write/writeNote";
import { claimIdIn } from "./claimReceipt";
import { fetchProof } from "./liquidityService";
import type { BridgeLiquidityPool } from "./pool";
import { claimsOf, type RewardClaim, useRewardClaimStore } from "./useRewardClaimStore";

const MAX_ATTEMPTS = 20;
const RETRY_DELAY_MS = 3000;
/** In ms. After this time, the chain no longer pays a claim. */
const CLAIM_LIFETIME_MS = 24 * 60 * 60 * 1000;
/** With these errors, the chain says that there's nothing left to pay. */
const FINAL_CLAIM_ERRORS = ["OrderNotFound", "InvalidOrderState", "OrderConfirmationExpired"];

async function waitForProof(pool: BridgeLiquidityPool, claim: RewardClaim): Promise<string> {
  let last: Awaited<ReturnType<typeof fetchProof>> = "no answer";
  for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt += 1) {
    last = await fetchProof(pool, claim);
    if (typeof last === "object") return last.proof;
    await wait(RETRY_DELAY_MS);
  }
  if (last === "no proof" && Date.now() - claim.claimedAt > CLAIM_LIFETIME_MS) {
    useRewardClaimStore.getState().remove(claim);
  }
  throw new WriteError("Failed to get proof from verify API");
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
    if (!claimIdIn(receipt)) throw new WriteError("orderId not found in claim receipt");
  }
  const claim = findClaim();
  if (!claim) throw new WriteError("orderId not found in claim receipt");
  const proof = await waitForProof(pool, claim);
  try {
    await write({
      step: "confirm",
      ...manager,
      functionName: "confirmRewards",
      args: [claim.orderId, proof],
      books: { kind: "rewardPaid", claimId: claim.orderId },
    });
  } catch (error) {
    const { contractError = "" } = error as WriteError;
    if (FINAL_CLAIM_ERRORS.includes(contractError)) useRewardClaimStore.getState().remove(claim);
    throw error;
  }
}
