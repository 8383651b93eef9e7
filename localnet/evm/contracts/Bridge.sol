// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

import {IToken} from "./SignedRequests.sol";
import {IBalances, Vexa} from "./Vexa.sol";

/// Receives an order's tokens at its address. It's only deployed when they're withdrawn.
contract DepositBox {
    address private immutable bridge = msg.sender;

    function empty(IToken token, address to) external {
        require(msg.sender == bridge, "not the bridge");
        token.transfer(to, IBalances(address(token)).balanceOf(address(this)));
    }
}

/// Exchanges wrapped KELV for KELV on the main chain, and pays out wrapped KELV for payments made there.
abstract contract Bridge is Vexa {
    struct Order {
        uint256 orderId;
        uint8 orderType;
        address sender;
        address recipient;
        address payer;
        uint256 amount;
        string norvaneAddress;
        uint8 status;
        bytes32 sourceTxId;
        bytes32 executeTxId;
        bytes32 confirmTxId;
        uint64 createdAt;
        bool cancelledBeforeBurn;
    }

    uint8 private constant PENDING = 0;
    uint8 private constant COMPLETE = 3;
    uint8 private constant REFUNDED = 4;
    uint8 private constant TERMINATED = 5;
    uint8 private constant BURNING = 6;
    uint8 private constant RELEASED = 7;

    uint256 public count;
    mapping(uint256 => Order) private orders;
    /// Zero if there's no timeout.
    mapping(uint256 => uint256) private endsAt;
    mapping(bytes32 => bool) private isMinted;

    event OrderCreatedWKELVtoKELV(uint256 indexed orderId, address indexed sender, uint256 amount, string norvaneAddress);
    event OrderMinted(uint256 indexed orderId, address indexed recipient, uint256 amount);
    event OrderReleased(uint256 indexed orderId, bytes32 indexed norvaneReleaseTxId);
    event OrderRefunded(uint256 indexed orderId, uint8 previousStatus);
    event OrderCancelled(uint256 indexed orderId, address indexed sender);

    function create(uint256 amount, string calldata norvaneAddress, uint256 end) internal returns (uint256 orderId) {
        require(amount > 0, "amount is zero");
        require(bytes(norvaneAddress).length > 0, "no address");
        orderId = ++count;
        Order storage order = orders[orderId];
        order.orderId = orderId;
        order.orderType = 1;
        order.sender = msg.sender;
        order.payer = msg.sender;
        order.amount = amount;
        order.norvaneAddress = norvaneAddress;
        order.createdAt = uint64(block.timestamp);
        endsAt[orderId] = end;
        emit OrderCreatedWKELVtoKELV(orderId, msg.sender, amount, norvaneAddress);
    }

    /// Returns each field as its own value. There are too many for the compiler, so the struct is encoded, and returned
    /// without its leading offset.
    function getOrder(uint256 orderId) external view {
        bytes memory answer = abi.encode(orders[orderId]);
        assembly {
            return(add(answer, 64), sub(mload(answer), 32))
        }
    }

    function computeDepositAddress(uint256 orderId) public view returns (address depositAddress) {
        bytes32 code = keccak256(type(DepositBox).creationCode);
        return address(uint160(uint256(keccak256(abi.encodePacked(hex"ff", this, orderId, code)))));
    }

    function emptyBox(uint256 orderId, address to) private {
        address box = computeDepositAddress(orderId);
        if (box.code.length == 0) new DepositBox{salt: bytes32(orderId)}();
        DepositBox(box).empty(WKELV, to);
    }

    function deposited(uint256 orderId) public view returns (uint256) {
        return IBalances(address(WKELV)).balanceOf(computeDepositAddress(orderId));
    }

    /// Whether the relay may process the order.
    function isDue(uint256 orderId) public view returns (bool) {
        Order storage order = orders[orderId];
        bool isLate = endsAt[orderId] != 0 && block.timestamp > endsAt[orderId];
        return order.status == PENDING && order.amount > 0 && !isLate && deposited(orderId) >= order.amount;
    }

    function refund(uint256 orderId) external {
        Order storage order = orders[orderId];
        require(order.sender == msg.sender, "not the sender");
        require(order.status == PENDING, "order can't be cancelled any more");
        order.status = REFUNDED;
        order.cancelledBeforeBurn = true;
        if (deposited(orderId) > 0) emptyBox(orderId, msg.sender);
        emit OrderRefunded(orderId, PENDING);
        emit OrderCancelled(orderId, msg.sender);
    }

    function burn(uint256 orderId) external onlyService {
        require(isDue(orderId), "order is not due");
        orders[orderId].status = BURNING;
        emptyBox(orderId, address(this));
    }

    function release(uint256 orderId, bytes32 txId) external onlyService {
        require(orders[orderId].status == BURNING, "order is not burning");
        orders[orderId].status = RELEASED;
        orders[orderId].executeTxId = txId;
        emit OrderReleased(orderId, txId);
    }

    function complete(uint256 orderId) external onlyService {
        require(orders[orderId].status == RELEASED, "order is not released");
        orders[orderId].status = COMPLETE;
    }

    function terminate(uint256 orderId) external onlyService {
        require(orders[orderId].status == PENDING, "order is under way");
        orders[orderId].status = TERMINATED;
        if (deposited(orderId) > 0) emptyBox(orderId, orders[orderId].sender);
    }

    /// Only once for each payment on the main chain.
    function mint(bytes32 txId, address recipient, uint256 amount) external onlyService {
        require(!isMinted[txId], "payment is used");
        isMinted[txId] = true;
        WKELV.transfer(recipient, amount);
        emit OrderMinted(0, recipient, amount);
    }
}

contract MainBridge is Bridge {
    function newOrderWKELVtoKELV(uint256 amount, string calldata norvaneAddress) external returns (uint256) {
        return create(amount, norvaneAddress, 0);
    }
}

contract TestBridge is Bridge {
    function newOrderWKELVtoKELV(
        uint256 amount,
        string calldata norvaneAddress,
        uint256 timeout
    ) external returns (uint256) {
        require(timeout > 0, "no time-out");
        return create(amount, norvaneAddress, block.timestamp + timeout);
    }
}
