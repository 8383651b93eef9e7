// The first block of each EVM chain: a faucet with coins, tokens, and other contracts.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import type { Anvil } from "./anvil";
import contracts from "./contracts.json";
import { DEPLOYER } from "./vexaContracts";

type ContractName = keyof typeof contracts;

export type GenesisToken = {
  address: string;
  contract: ContractName;
  name: string;
  symbol: string;
  decimals: number;
  /** The version in the domain that permits are signed for. */
  version?: string;
  /** Who holds tokens from the start besides the faucet, such as contracts that pay them out. */
  holders?: readonly string[];
};

export type Genesis = {
  chainId: number;
  /** The symbol of the chain's native coin. */
  symbol: string;
  tokens: readonly GenesisToken[];
  /** Tokens that only contracts give out, so they aren't part of a welcome gift. */
  receipts?: readonly GenesisToken[];
  /** Whether transactions are free. */
  isFree?: boolean;
  others?: Readonly<Record<string, ContractName | StartedContract>>;
  /** Sends the first transactions, in blocks with the first block's time. */
  deploy?: (node: Anvil) => Promise<void>;
};

/** A contract with the initial values of its first storage slots. */
type StartedContract = { contract: ContractName; slots: readonly (bigint | string)[] };

/** The node has its private key. */
export const FAUCET = "0xf39fd6e51aad88f6f4ce6ab8827279cfffb92266";
/** One gwei. */
export const GAS_PRICE = "0x3b9aca00";
/** The gas price that the services offer: enough for the highest base fee that the weather allows, and a tip. */
export const MAX_GAS_PRICE = "0xb2d05e00";
export const baseFeeOf = ({ isFree }: Genesis): string => (isFree ? "0x0" : GAS_PRICE);
/** 2024-01-01. */
export const START = 0x65920080;
const PLENTY = 1n << 100n;
/** The initial token balance of each holder besides the faucet. */
const SHARE = 1n << 90n;

export const word = (value: bigint | number | string): string =>
  BigInt(value).toString(16).padStart(64, "0");

/** How Solidity stores a string of up to 31 bytes. */
function textWord(text: string): string {
  const bytes = Buffer.from(text);
  if (bytes.length > 31) throw new Error(`"${text}" is too long for one slot.`);
  const length = (bytes.length * 2).toString(16).padStart(2, "0");
  return bytes.toString("hex").padEnd(62, "0") + length;
}

const entrySlot = (key: string, slot: number): string =>
  bytesToHex(keccak_256(hexToBytes(word(key) + word(slot))));

/** Where contracts/Token.sol stores a holder's balance. */
export const balanceSlot = (holder: string): string => `0x${entrySlot(holder, 5)}`;

/** The slots of `Balances` in contracts/Token.sol. */
const tokenStorage = ({ name, symbol, decimals, version = "1", holders = [] }: GenesisToken) => {
  const supply = word(PLENTY);
  const rest = word(PLENTY - SHARE * BigInt(holders.length));
  const slots = [
    [word(0), textWord(name)],
    [word(1), textWord(symbol)],
    [word(2), textWord(version)],
    [word(3), word(decimals)],
    [word(4), supply],
    [entrySlot(FAUCET, 5), rest],
    ...holders.map((holder) => [entrySlot(holder, 5), word(SHARE)]),
  ];
  return Object.fromEntries(slots.map(([slot, value]) => [`0x${slot}`, `0x${value}`]));
};

export function firstBlockOf(genesis: Genesis) {
  const { chainId, tokens, receipts = [], others = {} } = genesis;
  const plenty = `0x${word(PLENTY)}`;
  const alloc: Record<string, object> = { [FAUCET]: { balance: plenty } };
  if (genesis.deploy) alloc[DEPLOYER] = { balance: plenty };
  for (const token of [...tokens, ...receipts]) {
    const code = contracts[token.contract];
    // Wrapped coins can be unwrapped, so their contract holds a coin for each of them.
    const balance = token.contract === "WrappedCoin" ? plenty : "0x0";
    alloc[token.address] = { balance, code, storage: tokenStorage(token) };
  }
  for (const [address, other] of Object.entries(others)) {
    const { contract, slots } = typeof other === "string" ? { contract: other, slots: [] } : other;
    const storage = Object.fromEntries(
      slots.map((value, slot) => [`0x${word(slot)}`, `0x${word(value)}`]),
    );
    alloc[address] = { balance: "0x0", code: contracts[contract], storage };
  }
  return {
    config: { chainId },
    nonce: "0x0",
    timestamp: `0x${START.toString(16)}`,
    extraData: "0x",
    gasLimit: "0x1c9c380",
    difficulty: "0x0",
    mixHash: `0x${word(0)}`,
    coinbase: `0x${"0".repeat(40)}`,
    baseFeePerGas: baseFeeOf(genesis),
    alloc,
  };
}
