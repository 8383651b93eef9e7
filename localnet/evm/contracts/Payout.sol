// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

/// Passes coins on. The receiver gets them from a contract, not from a transaction of its own.
contract Payout {
    function pay(address payable to) external payable {
        (bool paid, ) = to.call{value: msg.value}("");
        require(paid, "payout refused");
    }
}
