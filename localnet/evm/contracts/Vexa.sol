// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

import {IToken} from "./SignedRequests.sol";

interface IBalances {
    function balanceOf(address holder) external view returns (uint256);
}

/// What the layer-2 chain's own contracts share. They exist from the first block on: see vexaContracts.ts.
abstract contract Vexa {
    IToken internal constant ZIRED = IToken(address(0xb0001));
    IToken internal constant WKELV = IToken(address(0xb0002));
    /// Sends the services' transactions and the tests' commands.
    address internal constant SERVICE = 0xf39Fd6e51aad88F6F4ce6aB8827279cffFb92266;

    modifier onlyService() {
        require(msg.sender == SERVICE, "not the service");
        _;
    }
}

abstract contract Pausable is Vexa {
    bool public paused;

    error EnforcedPause();

    modifier whenOpen() {
        if (paused) revert EnforcedPause();
        _;
    }

    function setPaused(bool isPaused) external onlyService {
        paused = isPaused;
    }
}
