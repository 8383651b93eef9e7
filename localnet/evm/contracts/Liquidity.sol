// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

import {IToken, SignedRequests} from "./SignedRequests.sol";
import {Vexa} from "./Vexa.sol";

/// Holds the tokens lent to the bridge. The first block writes the storage slots: see networks.ts.
contract LiquidityPool {
    IToken private token;
    address private agent;

    modifier onlyAgent() {
        require(msg.sender == agent, "not the agent");
        _;
    }

    function take(address from, uint256 amount) external onlyAgent {
        token.transferFrom(from, address(this), amount);
    }

    function give(address to, uint256 amount) external onlyAgent {
        token.transfer(to, amount);
    }
}

/// Records who lent how much. Lenders get the same amount of the pool's own token, and return it to withdraw.
contract LiquidityAgent {
    struct LiquidityProvider {
        address holder;
        uint256 amount;
        uint256 latestTransactionTime;
        uint256 rewards;
    }

    LiquidityPool public lpPool;
    IToken public lpToken;
    /// Converts an amount to 18 decimals.
    uint256 private scale;

    mapping(address => LiquidityProvider) private providers;

    event LiquidityAdded(address indexed provider, uint256 amount);
    event LiquidityRemoved(address indexed provider, uint256 amount);

    error InsufficientLpBalance();
    error ZeroAmount();

    function getLiquidityProvider(address holder) external view returns (LiquidityProvider memory) {
        return providers[holder];
    }

    /// Adds up each amount lent times the seconds it was lent for, with 18 decimals.
    function getWeight(address holder) public view returns (uint256) {
        LiquidityProvider storage provider = providers[holder];
        uint256 time = block.timestamp - provider.latestTransactionTime;
        return provider.rewards + provider.amount * scale * time;
    }

    function change(uint256 amount) private {
        // Never zero: otherwise, gas estimated a second earlier wouldn't cover writing the first weight.
        uint256 weight = getWeight(msg.sender) + 1;
        providers[msg.sender] = LiquidityProvider(msg.sender, amount, block.timestamp, weight);
    }

    function addLiquidity(uint256 amount) external {
        if (amount == 0) revert ZeroAmount();
        lpPool.take(msg.sender, amount);
        lpToken.transfer(msg.sender, amount);
        change(providers[msg.sender].amount + amount);
        emit LiquidityAdded(msg.sender, amount);
    }

    function removeLiquidity(uint256 amount) external {
        if (amount == 0) revert ZeroAmount();
        if (amount > providers[msg.sender].amount) revert InsufficientLpBalance();
        lpToken.transferFrom(msg.sender, address(this), amount);
        change(providers[msg.sender].amount - amount);
        lpPool.give(msg.sender, amount);
        emit LiquidityRemoved(msg.sender, amount);
    }
}

/// Pays rewards in two steps: a claim reserves the amount, which is paid once the service has signed the claim.
contract LiquidityManager is Vexa, SignedRequests {
    struct Order {
        uint256 chainId;
        address lpaContract;
        address receiver;
        uint256 amount;
        bytes32 orderId;
        uint256 claimedTime;
        uint256 timestamp;
        uint8 status;
    }

    uint8 private constant REQUESTED = 1;
    uint8 private constant CONFIRMED = 2;
    uint256 private constant MAY_BE_CONFIRMED = 1 days;

    mapping(bytes32 => Order) private orders;
    mapping(address => mapping(address => bytes32[])) private ordersOf;
    mapping(address => uint256) public getTotalClaimedReward;
    uint256 private count;

    event ClaimRequested(bytes32 indexed orderId, address indexed lpaContract, address indexed receiver, uint256 amount);
    event RewardsConfirmed(bytes32 indexed orderId, address indexed receiver, uint256 amount);

    error InsufficientRewards();
    error InvalidOrderState();
    error InvalidProof();
    error OrderNotFound();
    error OrderConfirmationExpired();
    error ZeroAmount();

    function getUserAvailableRewardsAfterFrozen(
        uint256 chainId,
        address lpaContract,
        address user,
        uint256 weight
    ) public view returns (uint256) {
        if (chainId != block.chainid) return 0;
        uint256 used;
        bytes32[] storage all = ordersOf[lpaContract][user];
        for (uint256 place = 0; place < all.length; place++) {
            Order storage order = orders[all[place]];
            bool isOpen = block.timestamp <= order.timestamp + MAY_BE_CONFIRMED;
            if (order.status == CONFIRMED || isOpen) used += order.amount;
        }
        uint256 earned = weight / 1e5;
        return earned > used ? earned - used : 0;
    }

    function claimRewards(
        uint256 chainId,
        address lpaContract,
        address receiver,
        uint256 amount
    ) external returns (Order memory) {
        if (amount == 0) revert ZeroAmount();
        uint256 weight = LiquidityAgent(lpaContract).getWeight(msg.sender);
        uint256 available = getUserAvailableRewardsAfterFrozen(chainId, lpaContract, msg.sender, weight);
        if (amount > available) revert InsufficientRewards();
        bytes32 orderId = keccak256(abi.encode(address(this), ++count));
        orders[orderId] = Order(chainId, lpaContract, receiver, amount, orderId, 0, block.timestamp, REQUESTED);
        ordersOf[lpaContract][msg.sender].push(orderId);
        emit ClaimRequested(orderId, lpaContract, receiver, amount);
        return orders[orderId];
    }

    function confirmRewards(bytes32 orderId, bytes calldata proof) external {
        Order storage order = orders[orderId];
        if (order.status == 0) revert OrderNotFound();
        if (order.status != REQUESTED) revert InvalidOrderState();
        if (block.timestamp > order.timestamp + MAY_BE_CONFIRMED) revert OrderConfirmationExpired();
        bytes32 digest = keccak256(abi.encodePacked("\x19Ethereum Signed Message:\n32", orderId));
        if (!isSigned(digest, proof, SERVICE)) revert InvalidProof();
        order.status = CONFIRMED;
        order.claimedTime = block.timestamp;
        getTotalClaimedReward[order.receiver] += order.amount;
        ZIRED.transfer(order.receiver, order.amount);
        emit RewardsConfirmed(orderId, order.receiver, order.amount);
    }
}
