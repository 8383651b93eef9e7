// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

import {IToken, SignedRequests} from "./SignedRequests.sol";

/// Transfers a token with its owner's signature. Whoever submits the signature pays for gas. The flat fee stays here.
contract GaslessRelay is SignedRequests {
    struct ForwardRequest {
        address from;
        address to;
        address tokenAddress;
        uint256 amount;
        uint256 nonce;
        uint256 deadline;
    }

    mapping(address => uint256) public nonces;

    bytes32 private constant REQUEST =
        keccak256(
            "ForwardRequest(address from,address to,address tokenAddress,uint256 amount,uint256 nonce,uint256 deadline)"
        );

    function forward(ForwardRequest calldata request, uint256 flatFee, bytes calldata signature) external {
        require(block.timestamp <= request.deadline, "request is expired");
        require(request.nonce == nonces[request.from]++, "wrong nonce");
        bytes32 digest = digestOf("GaslessRelay", "1", keccak256(abi.encode(REQUEST, request)));
        require(isSigned(digest, signature, request.from), "invalid signature");
        IToken token = IToken(request.tokenAddress);
        token.transferFrom(request.from, address(this), request.amount);
        token.transfer(request.to, request.amount - flatFee);
    }
}
