// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

import {Forwarder} from "./SignedRequests.sol";

/// The forwarder on Tron. Anyone may submit a signed request, since its owner signed the fee too.
contract USDTForwarder is Forwarder {
    struct ForwardRequest {
        address from;
        address to;
        uint256 amount;
        uint256 fee;
        uint256 nonce;
        uint256 deadline;
    }

    bytes32 private constant REQUEST =
        keccak256("ForwardRequest(address from,address to,uint256 amount,uint256 fee,uint256 nonce,uint256 deadline)");

    /// The first block writes these two, so their order matters: see tron/networks.ts.
    address public token;
    uint256 public flatFee;
    /// Nonces can be used in any order, but only once each.
    mapping(address => mapping(uint256 => bool)) public isNonceUsed;

    function setFlatFee(uint256 fee) external {
        require(msg.sender == RELAY, "not the relay");
        flatFee = fee;
    }

    /// What the owner signs.
    function digestOf(ForwardRequest calldata request) public view returns (bytes32) {
        return digestOf("USDTForwarder", "2", keccak256(abi.encode(REQUEST, request)));
    }

    /// Why a request can't be forwarded. Empty if it can.
    function problem(ForwardRequest calldata request, bytes calldata signature) public view returns (string memory) {
        if (!isSigned(digestOf(request), signature, request.from)) return "invalid signature";
        if (isNonceUsed[request.from][request.nonce]) return "nonce is used";
        if (block.timestamp > request.deadline) return "request is expired";
        return "";
    }

    function forward(ForwardRequest calldata request, bytes calldata signature) external {
        string memory found = problem(request, signature);
        require(bytes(found).length == 0, found);
        isNonceUsed[request.from][request.nonce] = true;
        pay(token, request.from, request.to, request.amount - request.fee, request.fee, request.nonce);
    }
}
