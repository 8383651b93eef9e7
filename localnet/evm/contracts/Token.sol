// SPDX-License-Identifier: MIT
pragma solidity ^0.8.30;

/// Balances and allowances of a token. The first block writes its name, decimals, and supply into these slots, so their
/// order matters: see genesis.ts.
abstract contract Balances {
    string public name;
    string public symbol;
    string public version;
    uint256 public decimals;
    uint256 public totalSupply;
    mapping(address => uint256) public balanceOf;
    mapping(address => mapping(address => uint256)) public allowance;

    event Transfer(address indexed from, address indexed to, uint256 value);
    event Approval(address indexed owner, address indexed spender, uint256 value);

    function move(address from, address to, uint256 value) internal {
        require(to != address(0), "transfer to the zero address");
        require(balanceOf[from] >= value, "transfer amount exceeds balance");
        balanceOf[from] -= value;
        balanceOf[to] += value;
        emit Transfer(from, to, value);
    }

    function spend(address owner, address spender, uint256 value) internal {
        uint256 left = allowance[owner][spender];
        require(left >= value, "transfer amount exceeds allowance");
        if (left != type(uint256).max) allowance[owner][spender] = left - value;
    }

    function allow(address owner, address spender, uint256 value) internal {
        allowance[owner][spender] = value;
        emit Approval(owner, spender, value);
    }
}

/// An ERC-20 token.
contract Token is Balances {
    function transfer(address to, uint256 value) external returns (bool) {
        move(msg.sender, to, value);
        return true;
    }

    function transferFrom(address from, address to, uint256 value) external returns (bool) {
        spend(from, msg.sender, value);
        move(from, to, value);
        return true;
    }

    function approve(address spender, uint256 value) external returns (bool) {
        allow(msg.sender, spender, value);
        return true;
    }
}

/// An older kind of token: its calls return nothing, and an allowance must be set to zero before it can be changed.
contract SilentToken is Balances {
    function transfer(address to, uint256 value) external {
        move(msg.sender, to, value);
    }

    function transferFrom(address from, address to, uint256 value) external {
        spend(from, msg.sender, value);
        move(from, to, value);
    }

    function approve(address spender, uint256 value) external {
        require(value == 0 || allowance[msg.sender][spender] == 0, "allowance must be zero first");
        allow(msg.sender, spender, value);
    }
}

/// A token whose allowances can be granted by signature (EIP-2612).
contract PermitToken is Token {
    mapping(address => uint256) public nonces;

    bytes32 private constant PERMIT =
        keccak256("Permit(address owner,address spender,uint256 value,uint256 nonce,uint256 deadline)");

    function DOMAIN_SEPARATOR() public view returns (bytes32) {
        return
            keccak256(
                abi.encode(
                    keccak256(
                        "EIP712Domain(string name,string version,uint256 chainId,address verifyingContract)"
                    ),
                    keccak256(bytes(name)),
                    keccak256(bytes(version)),
                    block.chainid,
                    address(this)
                )
            );
    }

    function permit(
        address owner,
        address spender,
        uint256 value,
        uint256 deadline,
        uint8 v,
        bytes32 r,
        bytes32 s
    ) external {
        require(block.timestamp <= deadline, "permit is expired");
        bytes32 order = keccak256(abi.encode(PERMIT, owner, spender, value, nonces[owner]++, deadline));
        bytes32 digest = keccak256(abi.encodePacked("\x19\x01", DOMAIN_SEPARATOR(), order));
        address signer = ecrecover(digest, v, r, s);
        require(signer != address(0) && signer == owner, "invalid signature");
        allow(owner, spender, value);
    }
}

/// The chain's native coin, wrapped as a token. The contract holds a coin for each token.
contract WrappedCoin is Token {
    event Deposit(address indexed dst, uint256 wad);
    event Withdrawal(address indexed src, uint256 wad);

    function deposit(address dst) public payable {
        balanceOf[dst] += msg.value;
        totalSupply += msg.value;
        emit Deposit(dst, msg.value);
        emit Transfer(address(0), dst, msg.value);
    }

    function deposit() public payable {
        deposit(msg.sender);
    }

    receive() external payable {
        deposit(msg.sender);
    }

    function withdraw(uint256 wad) external {
        require(balanceOf[msg.sender] >= wad, "transfer amount exceeds balance");
        balanceOf[msg.sender] -= wad;
        totalSupply -= wad;
        emit Withdrawal(msg.sender, wad);
        emit Transfer(msg.sender, address(0), wad);
        (bool paid, ) = msg.sender.call{value: wad}("");
        require(paid, "coins refused");
    }
}
