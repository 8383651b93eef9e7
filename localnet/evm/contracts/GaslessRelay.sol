// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

/// Declared without results, so that older tokens, which give none, work too.
interface IToken {
    function transfer(address to, uint256 value) external;
    function transferFrom(address from, address to, uint256 value) external;
}

/// Moves a token as its owner has signed it, paid for by whoever brings the signature. The flat fee stays here.
contract GaslessRelay {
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
        bytes32 domain = keccak256(
            abi.encode(
                keccak256("EIP712Domain(string name,string version,uint256 chainId,address verifyingContract)"),
                keccak256("GaslessRelay"),
                keccak256("1"),
                block.chainid,
                address(this)
            )
        );
        bytes32 order = keccak256(
            abi.encode(
                REQUEST,
                request.from,
                request.to,
                request.tokenAddress,
                request.amount,
                request.nonce,
                request.deadline
            )
        );
        bytes32 digest = keccak256(abi.encodePacked("\x19\x01", domain, order));
        require(signature.length == 65, "invalid signature");
        address signer = ecrecover(
            digest,
            uint8(signature[64]),
            bytes32(signature[:32]),
            bytes32(signature[32:64])
        );
        require(signer != address(0) && signer == request.from, "invalid signature");
        IToken token = IToken(request.tokenAddress);
        token.transferFrom(request.from, address(this), request.amount);
        token.transfer(request.to, request.amount - flatFee);
    }
}
