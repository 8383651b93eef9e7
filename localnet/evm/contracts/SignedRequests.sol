// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

/// Declared without return values, so that older tokens, which return nothing, work too.
interface IToken {
    function transfer(address to, uint256 value) external;
    function transferFrom(address from, address to, uint256 value) external;
}

/// Checks who signed a request (EIP-712).
abstract contract SignedRequests {
    function digestOf(string memory name, string memory version, bytes32 request) internal view returns (bytes32) {
        bytes32 domain = keccak256(
            abi.encode(
                keccak256("EIP712Domain(string name,string version,uint256 chainId,address verifyingContract)"),
                keccak256(bytes(name)),
                keccak256(bytes(version)),
                block.chainid,
                address(this)
            )
        );
        return keccak256(abi.encodePacked("\x19\x01", domain, request));
    }

    function isSigned(bytes32 digest, bytes calldata signature, address by) internal pure returns (bool) {
        if (signature.length != 65) return false;
        address signer = ecrecover(
            digest,
            uint8(signature[64]),
            bytes32(signature[:32]),
            bytes32(signature[32:64])
        );
        return signer != address(0) && signer == by;
    }
}

/// Transfers tokens directly from their owner to the recipient, and keeps the fee.
abstract contract Forwarder is SignedRequests {
    /// The relays' account.
    address internal constant RELAY = 0xf39Fd6e51aad88F6F4ce6aB8827279cffFb92266;

    event Forwarded(
        address indexed from,
        address indexed to,
        address token,
        uint256 amount,
        uint256 fee,
        uint256 nonce
    );

    function pay(address token, address from, address to, uint256 amount, uint256 fee, uint256 nonce) internal {
        IToken(token).transferFrom(from, to, amount);
        IToken(token).transferFrom(from, address(this), fee);
        emit Forwarded(from, to, token, amount, fee, nonce);
    }
}
