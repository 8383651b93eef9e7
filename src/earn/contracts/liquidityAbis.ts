// The contracts for providing liquidity to the bridge. Load this module only where it's needed: it imports viem, which
// is large.
import { parseAbi } from "viem";

/** Pays rewards in two steps: the wallet claims them, and then confirms the claim. */
export const LiquidityManagerAbi = parseAbi([
  "constructor()",
  "struct Order { uint256 chainId; address lpaContract; address receiver; uint256 amount; bytes32 orderId; uint256 claimedTime; uint256 timestamp; uint8 status; }",
  "function claimRewards(uint256 chainId, address lpaContract, address receiver, uint256 amount) returns (Order)",
  "function confirmRewards(bytes32 orderId, bytes proof)",
  "function getTotalClaimedReward(address user) view returns (uint256)",
  "function getUserAvailableRewardsAfterFrozen(uint256 chainId, address lpaContract, address user, uint256 weight) view returns (uint256)",
  "function getClaimableRewards(uint256 chainId, address lpaContract, address user, uint256 weight) view returns (uint256)",
  "function rewardToken() view returns (address)",
  "function paused() view returns (bool)",
  "function version() pure returns (string)",
  "event ClaimRequested(bytes32 indexed orderId, address indexed lpaContract, address indexed receiver, uint256 amount)",
  "event RewardsConfirmed(bytes32 indexed orderId, address indexed receiver, uint256 amount)",
  "error InsufficientRewards()",
  "error InvalidOrderState()",
  "error InvalidProof()",
  "error OrderNotFound()",
  "error OrderConfirmationExpired()",
  "error DailyLimitExceeded()",
  "error ZeroAmount()",
  "error ZeroAddress()",
]);

/** The agent of one pool, which tracks who provided how much liquidity. */
export const BridgeLiquidityAbi = parseAbi([
  "constructor()",
  "struct LiquidityProvider { address holder; uint256 amount; uint256 latestTransactionTime; uint256 rewards; }",
  "function addLiquidity(uint256 amount)",
  "function removeLiquidity(uint256 amount)",
  "function getLiquidityProvider(address holder) view returns (LiquidityProvider)",
  "function calculatePendingWeight(address holder) view returns (uint256)",
  "function getWeight(address holder) view returns (uint256)",
  "function lpPool() view returns (address)",
  "function lpToken() view returns (address)",
  "function totalPrincipal() view returns (uint256)",
  "function paused() view returns (bool)",
  "function version() pure returns (string)",
  "event LiquidityAdded(address indexed provider, uint256 amount)",
  "event LiquidityRemoved(address indexed provider, uint256 amount)",
  "error InsufficientLiquidity()",
  "error InsufficientLpBalance()",
  "error DailyLimitExceeded()",
  "error ZeroAmount()",
  "error ZeroAddress()",
]);
