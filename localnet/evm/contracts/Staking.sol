// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

import {IToken} from "./SignedRequests.sol";
import {Pausable, Vexa} from "./Vexa.sol";

/// Locks wrapped KELV. The staker gets the same amount of cvxVEXA, and returns it to unstake. The vault pays the
/// rewards.
contract WkelvStake is Pausable {
    struct StakeInfo {
        uint256 amount;
        uint256 latestTime;
        uint256 endLockupTime;
        uint256 cvxVexaAmount;
    }

    IToken private constant CVX_VEXA = IToken(address(0xb0013));
    uint256 private constant LEAST = 1000 ether;
    /// What users outside the local network have staked.
    uint256 private constant OF_OTHERS = 1_000_000 ether;
    uint256 public constant unDistributedRewards = 50_000 ether;
    bool public constant isDistributing = true;

    mapping(address => StakeInfo) private stakes;
    mapping(address => uint256) private earned;
    uint256 private total;

    function getStakeInfo(address user) external view returns (StakeInfo memory) {
        return stakes[user];
    }

    function getTotalKelvStaked() external view returns (uint256) {
        return OF_OTHERS + total;
    }

    function getTotalStaked() external view returns (uint256) {
        return OF_OTHERS + total;
    }

    /// All rewards so far, including paid ones. The minimum stake earns a thousandth of a token per second.
    function accrued(address user) public view returns (uint256) {
        StakeInfo storage stake = stakes[user];
        return earned[user] + (stake.amount * (block.timestamp - stake.latestTime)) / 1e6;
    }

    /// Adds one to the rewards, so that they're never zero: otherwise, gas estimated a second earlier wouldn't cover
    /// writing the first ones.
    function change(address user, uint256 amount) private {
        earned[user] = accrued(user) + 1;
        total = total - stakes[user].amount + amount;
        stakes[user].amount = amount;
        stakes[user].cvxVexaAmount = amount;
        stakes[user].latestTime = block.timestamp;
    }

    function take(uint256 amount) private {
        require(amount > 0, "amount is zero");
        WKELV.transferFrom(msg.sender, address(this), amount);
        CVX_VEXA.transfer(msg.sender, amount);
        change(msg.sender, stakes[msg.sender].amount + amount);
    }

    function stakeKelv(uint256 amount, uint256 lockupTime) external whenOpen {
        require(amount >= LEAST, "amount is below the minimum");
        take(amount);
        uint256 end = block.timestamp + lockupTime;
        if (end > stakes[msg.sender].endLockupTime) stakes[msg.sender].endLockupTime = end;
    }

    function addStakeAmount(uint256 amount) external whenOpen {
        require(stakes[msg.sender].amount > 0, "no stake");
        take(amount);
    }

    function extendStakeTime(uint256 additionalTime) external whenOpen {
        StakeInfo storage stake = stakes[msg.sender];
        require(stake.amount > 0, "no stake");
        uint256 from = stake.endLockupTime > block.timestamp ? stake.endLockupTime : block.timestamp;
        stake.endLockupTime = from + additionalTime;
    }

    function unstakeKelv(uint256 amount) external whenOpen {
        StakeInfo storage stake = stakes[msg.sender];
        require(block.timestamp >= stake.endLockupTime, "stake is locked");
        require(amount > 0 && amount <= stake.amount, "stake is smaller");
        CVX_VEXA.transferFrom(msg.sender, address(this), amount);
        change(msg.sender, stake.amount - amount);
        WKELV.transfer(msg.sender, amount);
    }

    function endLock(address user) external onlyService {
        stakes[user].endLockupTime = block.timestamp;
    }
}

contract RewardsVault is Vexa {
    WkelvStake private constant STAKE = WkelvStake(address(0xb0011));

    mapping(address => uint256) private paid;

    event TokensWithdrawn(address indexed distributor, address indexed recipient, uint256 amount);

    function getBalanceOf(address user) public view returns (uint256) {
        return STAKE.accrued(user) - paid[user];
    }

    function withdraw(address recipient, uint256 amount) external {
        require(amount > 0 && amount <= getBalanceOf(msg.sender), "balance is smaller");
        paid[msg.sender] += amount;
        ZIRED.transfer(recipient, amount);
        emit TokensWithdrawn(msg.sender, recipient, amount);
    }
}

/// Locks the chain's native coin, wrapped as a token, and pays the rewards itself.
contract VexaStake is Pausable {
    struct Stake {
        uint256 amount;
        uint256 earned;
        uint256 paid;
        uint64 lockEnd;
        uint64 latestTime;
    }

    uint256 private constant OF_OTHERS = 250_000 ether;

    mapping(address => Stake) private stakes;
    uint256 private total;
    uint256 private allPaid;

    /// Half a coin earns a ten-thousandth of a token per second.
    function getCurrentRewardsBalance(address staker) public view returns (uint256) {
        Stake storage stake = stakes[staker];
        return stake.earned - stake.paid + (stake.amount * (block.timestamp - stake.latestTime)) / 5000;
    }

    function getUserStakeData(
        address user,
        address asset
    )
        external
        view
        returns (
            uint256 amount,
            uint256 weight,
            uint256 rewardDebt,
            uint256 rewards,
            uint64 lockEnd,
            uint64 lastStakeTime
        )
    {
        if (asset != address(ZIRED)) return (0, 0, 0, 0, 0, 0);
        Stake storage stake = stakes[user];
        rewards = getCurrentRewardsBalance(user);
        return (stake.amount, stake.amount, stake.paid, rewards, stake.lockEnd, stake.latestTime);
    }

    function getLockStatus(
        address user
    )
        external
        view
        returns (
            uint64 currentLockEnd,
            uint256 currentWeight,
            bool isLocked,
            uint64 remainingLockDays,
            bool canExtend
        )
    {
        Stake storage stake = stakes[user];
        isLocked = stake.lockEnd > block.timestamp;
        if (isLocked) remainingLockDays = (stake.lockEnd - uint64(block.timestamp) + 1 days - 1) / 1 days;
        return (stake.lockEnd, stake.amount, isLocked, remainingLockDays, stake.amount > 0);
    }

    function getAssetPoolData(
        address asset
    ) external view returns (uint256 totalWeight, uint256 remainingPool, uint64 lastDay, uint256 totalStaked) {
        if (asset != address(ZIRED)) return (0, 0, 0, 0);
        uint256 all = OF_OTHERS + total;
        return (all, 100_000 ether - allPaid, uint64(block.timestamp / 1 days), all);
    }

    function change(address user, uint256 amount) private {
        Stake storage stake = stakes[user];
        stake.earned = getCurrentRewardsBalance(user) + stake.paid + 1;
        total = total - stake.amount + amount;
        stake.amount = amount;
        stake.latestTime = uint64(block.timestamp);
    }

    function stakeWithLockDays(address onBehalfOf, uint256 amount, uint64 lockDays) external whenOpen {
        require(amount > 0, "amount is zero");
        require(lockDays >= 2 && lockDays <= 1460, "lock period is out of range");
        ZIRED.transferFrom(msg.sender, address(this), amount);
        Stake storage stake = stakes[onBehalfOf];
        change(onBehalfOf, stake.amount + amount);
        uint64 end = uint64(block.timestamp) + lockDays * 1 days;
        if (end > stake.lockEnd) stake.lockEnd = end;
    }

    function extendLockPeriod(uint64 additionalLockDays) external whenOpen {
        Stake storage stake = stakes[msg.sender];
        require(stake.amount > 0, "no stake");
        uint64 present = uint64(block.timestamp);
        stake.lockEnd = (stake.lockEnd > present ? stake.lockEnd : present) + additionalLockDays * 1 days;
    }

    function claimRewards(address to, uint256 amount) external whenOpen {
        require(amount > 0 && amount <= getCurrentRewardsBalance(msg.sender), "rewards are smaller");
        change(msg.sender, stakes[msg.sender].amount);
        stakes[msg.sender].paid += amount;
        allPaid += amount;
        ZIRED.transfer(to, amount);
    }

    function redeem(address to, uint256 amount) external whenOpen {
        Stake storage stake = stakes[msg.sender];
        require(stake.lockEnd <= block.timestamp, "stake is locked");
        require(amount > 0 && amount <= stake.amount, "stake is smaller");
        change(msg.sender, stake.amount - amount);
        ZIRED.transfer(to, amount);
    }

    function endLock(address user) external onlyService {
        stakes[user].lockEnd = uint64(block.timestamp);
    }
}
