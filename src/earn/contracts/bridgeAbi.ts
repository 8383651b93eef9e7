import { parseAbi } from "viem";

/** The bridge's contract. On mainnet, `newOrderWKELVtoKELV` takes no timeout. */
export const BridgeV2Abi = parseAbi([
  "function newOrderKELVtoWKELV(uint256 amount, string norvaneAddress) returns (uint256 orderId)",
  "function newOrderWKELVtoKELV(uint256 amount, string norvaneAddress, uint256 timeout) returns (uint256 orderId)",
  "function newOrderWKELVtoKELV(uint256 amount, string norvaneAddress) returns (uint256 orderId)",
  "function computeDepositAddress(uint256 orderId) view returns (address depositAddress)",
  "function burn(uint256 orderId)",
  "function refund(uint256 orderId)",
  "function getOrder(uint256 orderId) view returns (uint256 orderId, uint8 orderType, address sender, address recipient, address payer, uint256 amount, string norvaneAddress, uint8 status, bytes32 sourceTxId, bytes32 executeTxId, bytes32 confirmTxId, uint64 createdAt, bool cancelledBeforeBurn)",
  "event OrderCreatedKELVtoWKELV(uint256 indexed orderId, address indexed sender, address indexed recipient, uint256 amount, string norvaneAddress)",
  "event OrderCreatedWKELVtoKELV(uint256 indexed orderId, address indexed sender, uint256 amount, string norvaneAddress)",
  "event OrderLocked(uint256 indexed orderId, bytes32 indexed norvaneDepositTxId)",
  "event OrderMinted(uint256 indexed orderId, address indexed recipient, uint256 amount)",
  "event OrderReleased(uint256 indexed orderId, bytes32 indexed norvaneReleaseTxId)",
  "event OrderRefunded(uint256 indexed orderId, uint8 previousStatus)",
  "event OrderCancelled(uint256 indexed orderId, address indexed sender)",
]);
