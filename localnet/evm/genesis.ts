// The first block of each EVM chain: a faucet with coins, and the tokens where the public networks have them.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import contracts from "./contracts.json";

type ContractName = keyof typeof contracts;

export type GenesisToken = {
  address: string;
  contract: ContractName;
  name: string;
  symbol: string;
  decimals: number;
  /** Of the domain in which permits are signed. */
  version?: string;
};

export type Genesis = {
  chainId: number;
  /** Of its own coin. */
  symbol: string;
  tokens: readonly GenesisToken[];
  /** Transactions cost nothing. */
  isFree?: boolean;
  others?: Readonly<Record<string, ContractName | StartedContract>>;
};

/** A contract with what stands in its first slots. */
type StartedContract = { contract: ContractName; slots: readonly (bigint | string)[] };

/** The node holds its key. */
export const FAUCET = "0xf39fd6e51aad88f6f4ce6ab8827279cfffb92266";
/** One gwei. */
export const GAS_PRICE = "0x3b9aca00";
export const baseFeeOf = ({ isFree }: Genesis): string => (isFree ? "0x0" : GAS_PRICE);
/** 2024-01-01. */
const START = "0x65920080";
const PLENTY = 1n << 100n;

export const word = (value: bigint | number | string): string =>
  BigInt(value).toString(16).padStart(64, "0");

/** How Solidity keeps a text of up to 31 bytes. */
function textWord(text: string): string {
  const bytes = Buffer.from(text);
  if (bytes.length > 31) throw new Error(`"${text}" is too long for one slot.`);
  const length = (bytes.length * 2).toString(16).padStart(2, "0");
  return bytes.toString("hex").padEnd(62, "0") + length;
}

const entrySlot = (key: string, slot: number): string =>
  bytesToHex(keccak_256(hexToBytes(word(key) + word(slot))));

/** Where contracts/Token.sol keeps what a holder has. */
export const balanceSlot = (holder: string): string => `0x${entrySlot(holder, 5)}`;

/** The slots of `Balances` in contracts/Token.sol. */
const tokenStorage = ({ name, symbol, decimals, version = "1" }: GenesisToken) => {
  const supply = word(PLENTY);
  const slots = [
    [word(0), textWord(name)],
    [word(1), textWord(symbol)],
    [word(2), textWord(version)],
    [word(3), word(decimals)],
    [word(4), supply],
    [entrySlot(FAUCET, 5), supply],
  ];
  return Object.fromEntries(slots.map(([slot, value]) => [`0x${slot}`, `0x${value}`]));
};

export function firstBlockOf(genesis: Genesis) {
  const { chainId, tokens, others = {} } = genesis;
  const alloc: Record<string, object> = { [FAUCET]: { balance: `0x${word(PLENTY)}` } };
  for (const token of tokens) {
    const code = contracts[token.contract];
    alloc[token.address] = { balance: "0x0", code, storage: tokenStorage(token) };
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
    timestamp: START,
    extraData: "0x",
    gasLimit: "0x1c9c380",
    difficulty: "0x0",
    mixHash: `0x${word(0)}`,
    coinbase: `0x${"0".repeat(40)}`,
    baseFeePerGas: baseFeeOf(genesis),
    alloc,
  };
}
