// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

import {Forwarder} from "./SignedRequests.sol";

/// The swap relay's forwarder. It has the v1 relay's signing domain but different requests: the owner signs the fee
/// too, and pays it on top of the amount.
contract SwapForwarder is Forwarder {
    struct ForwardRequest {
        address from;
        address to;
        address tokenAddress;
        uint256 transferAmount;
        uint256 fee;
        uint256 nonce;
        uint256 deadline;
    }

    bytes32 private constant REQUEST =
        keccak256(
            "ForwardRequest(address from,address to,address tokenAddress,uint256 transferAmount,uint256 fee,uint256 nonce,uint256 deadline)"
        );

    /// An owner's requests must be submitted in the order of their nonces.
    mapping(address => uint256) public getNonce;

    /// Invalidates requests that were signed for the current nonce.
    function skipNonce(address from) external {
        require(msg.sender == RELAY, "not the relay");
        getNonce[from]++;
    }

    /// Why a request can't be forwarded. Empty if it can.
    function problem(ForwardRequest calldata request, bytes calldata signature) public view returns (string memory) {
        bytes32 digest = digestOf("GaslessRelay", "1", keccak256(abi.encode(REQUEST, request)));
        if (!isSigned(digest, signature, request.from)) return "invalid signature";
        if (request.nonce != getNonce[request.from]) return "wrong nonce";
        if (block.timestamp > request.deadline) return "request is expired";
        return "";
    }

    function forward(ForwardRequest calldata request, bytes calldata signature) external {
        string memory found = problem(request, signature);
        require(bytes(found).length == 0, found);
        getNonce[request.from]++;
        pay(
            request.tokenAddress,
            request.from,
            request.to,
            request.transferAmount,
            request.fee,
            request.nonce
        );
    }
}
