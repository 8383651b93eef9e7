// The state of one Tron network. An EVM node holds the balances (in sun) and runs the contracts. This file adds what's
// specific to Tron: blocks every three seconds, signatures, bandwidth, energy, and what they cost. Only journal entries
// change the state, so replaying them after a restart leads to the same state.
import { createHash } from "node:crypto";
import { startAnvil } from "../evm/anvil";
import { FAUCET, type Genesis, type GenesisToken, word } from "../evm/genesis";
import { oneByOne } from "../oneByOne";
import type { State } from "../state";
import {
  type Address,
  type Contract,
  type Frame,
  makeTransaction,
  parseTransaction,
  signerOf,
  type Transaction,
} from "./transaction";

export type TronNetwork = {
  name: string;
  /** The first block's ID. Its last 8 digits are the chain's ID. */
  firstBlock: string;
  token: GenesisToken;
  others: Genesis["others"];
};

export const PRICES = {
  /** `bandwidth` is in sun per byte, `energy` in sun per unit. */
  bandwidth: 1000,
  energy: 210,
  memo: 1_000_000,
  /** For a transfer to an address that has no account yet. */
  newAccount: 1_100_000,
};
export const FREE_BANDWIDTH = 600;
/** The token's owner pays part of the energy for calls to the token's contract. */
export const TOKEN_TERMS = { callerPercent: 30, ownerLimit: 10_000, ownerEnergy: 50_000 };

export type Log = { address: string; topics: string[]; data: string };
type Included = {
  block: Block;
  result: "SUCCESS" | "REVERT" | "OUT_OF_ENERGY";
  fee: number;
  netUsage: number;
  netFee: number;
  energyUsage: number;
  logs: Log[];
};
export type TronTransaction = Transaction & { signature: string; included?: Included };
type Block = { id: string; number: number; timestamp: number };

/** Why a node rejected a transaction: its error code and message. */
export class TronBroadcastError extends Error {
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

/** Paid by the faucet unless `from` is set. */
type Gift = { from?: Address; to: Address; amount: string; token?: boolean };
/** A contract call made by one of the services, from the faucet unless `from` is set. */
type Act = { from?: Address; to: Address; data: string };
type Entry = { at: number } & (
  | { send: string; signature: string; waits: boolean }
  | { pay: Gift }
  | { act: Act; waits: boolean }
  | { mine: true }
  /** How far the clock has been moved ahead in total, in ms. */
  | { ahead: number }
);

const START = Date.parse("2024-01-01T00:00:00Z");
const BLOCK_MS = 3000;
const DAY = 86_400_000;
const MAX_GAS = "0x989680";
const TRANSFER = "0xa9059cbb";

const hex = (value: bigint | number) => `0x${value.toString(16)}`;

/** The energy for the execution alone, without what the EVM charges for the transaction and its data. */
const energyOf = (gasUsed: string, data: string) => {
  const bytes = Buffer.from(data.slice(2), "hex");
  const payload = bytes.reduce((sum, byte) => sum + (byte === 0 ? 4 : 16), 0);
  return Math.max(0, Number(gasUsed) - 21_000 - payload);
};

export function createTronLedger(network: TronNetwork, journal: State["journal"]) {
  const { token, firstBlock, others } = network;
  const chainId = Number.parseInt(firstBlock.slice(-8), 16);

  const blockNumbered = (number: number): Block => ({
    id:
      number === 0
        ? firstBlock
        : number.toString(16).padStart(16, "0") +
          createHash("sha256").update(`${firstBlock}${number}`).digest("hex").slice(16),
    number,
    timestamp: START + number * BLOCK_MS,
  });
  const headAt = (time: number) => blockNumbered(Math.floor((time - START) / BLOCK_MS));

  async function startChain() {
    const node = await startAnvil({
      chainId,
      symbol: "TRX",
      tokens: [token],
      isFree: true,
      others,
    });
    await node.ask("anvil_autoImpersonateAccount", [true]);
    return {
      node,
      /** How many journal entries have been applied. */
      length: 0,
      transactions: new Map<string, TronTransaction>(),
      waiting: [] as TronTransaction[],
      accounts: new Map<Address, number>([[FAUCET, START]]),
      freeBandwidth: new Map<Address, { day: number; used: number }>(),
    };
  }
  type Chain = Awaited<ReturnType<typeof startChain>>;

  let entries: Entry[] = [];
  let chain: Promise<Chain> | undefined;
  let isHeld = false;
  let isOver = false;
  /** How far the chain's clock is ahead of this machine's, in ms. */
  let ahead = 0;
  const now = () => Date.now() + ahead;

  const balanceOf = async ({ node }: Chain, address: Address): Promise<bigint> =>
    BigInt((await node.ask("eth_getBalance", [address, "latest"])).result as string);

  async function run({ node }: Chain, { owner, to, amount, ...rest }: Contract, at: number) {
    const data = "data" in rest ? rest.data : "0x";
    const fees = { gas: MAX_GAS, maxFeePerGas: "0x0", maxPriorityFeePerGas: "0x0" };
    const call = { from: owner, to, value: hex(amount), data, ...fees };
    const { result: hash, error } = await node.ask("eth_sendTransaction", [call]);
    if (error) throw new Error(error.message);
    await node.mine(Math.floor(at / 1000));
    const { result } = await node.ask("eth_getTransactionReceipt", [hash]);
    const { status, gasUsed, logs } = result as { status: string; gasUsed: string; logs: Log[] };
    return { isGood: status === "0x1", energy: energyOf(gasUsed, data), logs };
  }

  /** The transaction's size, its fee without energy, and whether it uses today's free bandwidth. */
  function bandwidthOf(state: Chain, { raw, contract, memo }: Transaction, at: number) {
    const bytes = raw.length / 2 + 3 + 64 + 67;
    const memoFee = memo ? PRICES.memo : 0;
    if (contract.type === "TransferContract" && !state.accounts.has(contract.to)) {
      return { bytes, fee: PRICES.newAccount + memoFee, isFree: false };
    }
    const today = state.freeBandwidth.get(contract.owner);
    const used = today?.day === Math.floor(at / DAY) ? today.used : 0;
    const isFree = bytes <= FREE_BANDWIDTH - used;
    return { bytes, fee: (isFree ? 0 : bytes * PRICES.bandwidth) + memoFee, isFree };
  }

  function callerEnergy({ to }: Contract, energy: number): number {
    if (to !== token.address) return energy;
    const { callerPercent, ownerLimit, ownerEnergy } = TOKEN_TERMS;
    return energy - Math.min(energy * (1 - callerPercent / 100), ownerLimit, ownerEnergy);
  }

  async function energyNeededBy(state: Chain, contract: Contract, at: number): Promise<number> {
    const { result: snapshot } = await state.node.ask("evm_snapshot", []);
    const { energy } = await run(state, contract, at);
    await state.node.ask("evm_revert", [snapshot]);
    return energy;
  }

  async function include(state: Chain, transaction: TronTransaction, at: number) {
    const { contract, feeLimit = 0 } = transaction;
    const { owner, to, type } = contract;
    const bandwidth = bandwidthOf(state, transaction, at);
    const { result: snapshot } = await state.node.ask("evm_snapshot", []);
    const done = await run(state, contract, at);
    const isCall = type === "TriggerSmartContract";
    const energyUsage = isCall ? done.energy : 0;
    let energyFee = Math.ceil(callerEnergy(contract, energyUsage) * PRICES.energy);
    const exceedsFeeLimit = isCall && energyFee > feeLimit;
    if (exceedsFeeLimit) {
      await state.node.ask("evm_revert", [snapshot]);
      energyFee = feeLimit;
    }
    const fee = bandwidth.fee + energyFee;
    const left = (await balanceOf(state, owner)) - BigInt(fee);
    await state.node.ask("anvil_setBalance", [owner, hex(left > 0n ? left : 0n)]);

    const day = Math.floor(at / DAY);
    const today = state.freeBandwidth.get(owner);
    const used = today?.day === day ? today.used : 0;
    if (bandwidth.isFree) state.freeBandwidth.set(owner, { day, used: used + bandwidth.bytes });
    if (!isCall && !state.accounts.has(to)) state.accounts.set(to, at);
    transaction.included = {
      block: headAt(at),
      result: exceedsFeeLimit ? "OUT_OF_ENERGY" : done.isGood ? "SUCCESS" : "REVERT",
      fee,
      netUsage: bandwidth.isFree ? bandwidth.bytes : 0,
      netFee: bandwidth.fee,
      energyUsage,
      logs: exceedsFeeLimit ? [] : done.logs,
    };
  }

  const frameAt = (at: number): Frame => {
    const { id, number, timestamp } = headAt(at);
    return {
      refBlockBytes: number.toString(16).slice(-4).padStart(4, "0"),
      refBlockHash: id.slice(16, 32),
      expiration: timestamp + 60_000,
      timestamp,
    };
  };

  // The timestamp is the exact time, not the block's, so that two equal payments in one block get different IDs.
  const ownAt = (contract: Contract, at: number): Transaction =>
    makeTransaction(contract, { ...frameAt(at), timestamp: at, feeLimit: 1_000_000_000 });
  const actAt = ({ from: owner = FAUCET, to, data }: Act, at: number) =>
    ownAt({ type: "TriggerSmartContract", owner, to, amount: 0n, data }, at);
  const giftAt = ({ from, to, amount, token: isToken }: Gift, at: number): Transaction =>
    isToken
      ? actAt({ from, to: token.address as Address, data: TRANSFER + word(to) + word(amount) }, at)
      : ownAt({ type: "TransferContract", owner: from ?? FAUCET, to, amount: BigInt(amount) }, at);

  async function applyEntry(state: Chain, entry: Entry) {
    const { at } = entry;
    if ("ahead" in entry) return;
    if ("mine" in entry) {
      for (const waiting of state.waiting.splice(0)) await include(state, waiting, at);
      return;
    }
    const transaction: TronTransaction =
      "send" in entry
        ? { ...parseTransaction(entry.send), signature: entry.signature }
        : { ...("act" in entry ? actAt(entry.act, at) : giftAt(entry.pay, at)), signature: "" };
    state.transactions.set(transaction.txID, transaction);
    if ("waits" in entry && entry.waits) state.waiting.push(transaction);
    else await include(state, transaction, at);
  }

  const write = journal<Entry>(`tron-${network.name}`, {
    empty: () => {
      entries = [];
      ahead = 0;
    },
    take: (entry) => {
      entries.push(entry);
      if ("ahead" in entry) ahead = entry.ahead;
    },
  });

  const upToDate = async (): Promise<Chain> => {
    // A call that's still running when the network ends would start a node that keeps this process alive.
    if (isOver) throw new Error("The local network was stopped or reset.");
    const state = await (chain ??= startChain());
    for (let entry = entries[state.length]; entry; entry = entries[state.length]) {
      state.length += 1;
      await applyEntry(state, entry);
    }
    return state;
  };
  const turns = oneByOne((task: () => Promise<unknown>) => task());
  const inTurn = <T>(task: (state: Chain) => T | Promise<T>): Promise<T> =>
    turns(async () => task(await upToDate())) as Promise<T>;

  async function check(state: Chain, transaction: Transaction, signature: string, at: number) {
    const { txID, contract, expiration, refBlockBytes, refBlockHash } = transaction;
    const reject = (code: string, message: string) => {
      throw new TronBroadcastError(code, message);
    };
    if (signerOf(txID, signature) !== contract.owner) {
      reject("SIGERROR", "Validate signature error");
    }
    if (state.transactions.has(txID)) reject("DUP_TRANSACTION_ERROR", "Dup transaction.");
    const head = headAt(at);
    const age = (head.number - Number.parseInt(refBlockBytes, 16)) & 0xffff;
    if (blockNumbered(head.number - age).id.slice(16, 32) !== refBlockHash) {
      reject("TAPOS_ERROR", "Tapos check error.");
    }
    if (expiration <= head.timestamp) {
      reject("TRANSACTION_EXPIRATION_ERROR", "Transaction expired");
    }
    const isCall = contract.type === "TriggerSmartContract";
    const { fee } = bandwidthOf(state, transaction, at);
    if ((await balanceOf(state, contract.owner)) < contract.amount + BigInt(fee)) {
      reject(
        isCall ? "BANDWITH_ERROR" : "CONTRACT_VALIDATE_ERROR",
        isCall
          ? "Account resource insufficient error."
          : "Contract validate error : Validate TransferContract error, balance is not sufficient.",
      );
    }
  }

  return {
    network,
    chainId,
    end: () => {
      isOver = true;
      chain?.then(({ node }) => node.stop()).catch(() => undefined);
    },
    /** Grows with everything that happens on the chain. */
    length: () => entries.length,
    block: (number?: number): Block =>
      number === undefined ? headAt(now()) : blockNumbered(number),
    make: (contract: Contract, feeLimit: number) =>
      makeTransaction(contract, { ...frameAt(now()), feeLimit }),
    /** Throws a `TronBroadcastError` if the node would reject the transaction. */
    send: (raw: string, signature: string): Promise<Transaction> =>
      inTurn(async (state) => {
        const at = now();
        const transaction = parseTransaction(raw);
        await check(state, transaction, signature, at);
        write({ at, send: raw, signature, waits: isHeld });
        await upToDate();
        return transaction;
      }),
    pay: (gift: Gift) =>
      inTurn(async () => {
        const at = now();
        write({ at, pay: gift });
        await upToDate();
        return giftAt(gift, at).txID;
      }),
    /** Resolves to the transaction's ID. Whether it succeeded is in its receipt. */
    act: (act: Act) =>
      inTurn(async () => {
        const at = now();
        write({ at, act, waits: isHeld });
        await upToDate();
        return actAt(act, at).txID;
      }),
    moveClock: (seconds: number) => write({ at: now(), ahead: ahead + seconds * 1000 }),
    holdBlocks: (hold: boolean) => {
      isHeld = hold;
    },
    mine: () =>
      inTurn(async () => {
        write({ at: now(), mine: true });
        await upToDate();
      }),
    find: (txID: string) => inTurn(({ transactions }) => transactions.get(txID)),
    /** Only transactions in a block, newest first. */
    history: () =>
      inTurn(({ transactions }) =>
        [...transactions.values()].filter(({ included }) => included).reverse(),
      ),
    account: (address: Address) =>
      inTurn(async (state) => {
        const today = state.freeBandwidth.get(address);
        return {
          balance: await balanceOf(state, address),
          createdAt: state.accounts.get(address),
          bandwidthUsed: today?.day === Math.floor(now() / DAY) ? today.used : 0,
        };
      }),
    /** What the transaction would cost its owner now, in sun. */
    costOf: (transaction: Transaction) =>
      inTurn(async (state) => {
        const at = now();
        const energy = callerEnergy(
          transaction.contract,
          await energyNeededBy(state, transaction.contract, at),
        );
        return bandwidthOf(state, transaction, at).fee + Math.ceil(energy * PRICES.energy);
      }),
    /** Runs a call without keeping its effects. */
    dryRun: (contract: Contract & { type: "TriggerSmartContract" }) =>
      inTurn(async (state) => {
        const { owner, to, data } = contract;
        const { result, error } = await state.node.ask("eth_call", [{ from: owner, to, data }]);
        const energy = await energyNeededBy(state, contract, now());
        const output = ((result ?? error?.data ?? "0x") as string).slice(2);
        return { isGood: !error, output, energy };
      }),
  };
}

export type TronLedger = ReturnType<typeof createTronLedger>;
