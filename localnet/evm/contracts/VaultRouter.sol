// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

/// Forwards coins to a vault, with a memo that says what they're for. Rejects expired deposits.
contract VaultRouter {
    event Deposited(address indexed from, address indexed vault, uint256 amount, string memo);

    function depositWithExpiry(
        address payable vault,
        address asset,
        uint256,
        string calldata memo,
        uint256 expiration
    ) external payable {
        require(block.timestamp < expiration, "the deposit has expired");
        require(asset == address(0), "only the chain's own coin");
        (bool paid, ) = vault.call{value: msg.value}("");
        require(paid, "the vault refused");
        emit Deposited(msg.sender, vault, msg.value, memo);
    }
}
