// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

/// Forwards coins. The recipient gets them from a contract, not directly from a transaction.
contract Payout {
    function pay(address payable to) external payable {
        (bool paid, ) = to.call{value: msg.value}("");
        require(paid, "payout refused");
    }
}
