// A small UTXO chain, for both Bitcoin and Zcash: who can spend what, which transactions are waiting for a block, and
// each address's history. The rules of each chain define what a transaction is and when it's rejected. Only the entries
// of its journal are saved. No timer makes the blocks: each read first adds those that have come due.
import { createHash } from "node:crypto";
import type { State } from "../state";

export type Output = { value: bigint; script: string };

/** A transaction as parsed from its bytes. */
export type RawTransaction = {
  txid: string;
  hex: string;
  size: number;
  inputs: { txid: string; vout: number }[];
  outputs: Output[];
  /** The height of the last block that can include it. */
  expiryHeight?: number;
};

type Input = { txid: string; vout: number; output: Output };

export type Transaction = Omit<RawTransaction, "inputs"> & {
  inputs: Input[];
  fee: bigint;
  isCoinbase: boolean;
  seenAt: number;
  /** Missing until it's mined. */
  block?: { height: number; time: number };
};

/** Why a node rejects a transaction, in the node's own words. */
export class BroadcastError extends Error {}

export type ChainRules = {
  /** Names the ledger's file. */
  name: string;
  firstHeight: number;
  /** Throws a `BroadcastError` if the bytes aren't a transaction. */
  read(hex: string): RawTransaction;
  /** Undefined for an address of another chain or network. */
  scriptOf(address: string): string | undefined;
  /** Checks what only this chain requires: signatures, fee, dust, expiry. Throws a `BroadcastError`. */
  check(raw: RawTransaction, spent: Output[], chain: { height: number }): void;
  alreadyMined: string;
  alreadyWaiting: string;
  inputsMissing: string;
  inputsTaken: string;
  /**
   * How much more a transaction must pay, for each of its bytes, to replace waiting ones that spend the same outputs.
   * If it's missing, they can't be replaced.
   */
  replacementRate?: bigint;
  /** The script that gifts are paid from. No one has its key. */
  faucet: string;
  /** The outputs that an address gets when it's first seen, in the smallest unit. */
  welcome: readonly bigint[];
};

type Settings = {
  blockSeconds: number;
  /** Whether addresses get test coins when they're first seen. */
  welcomeCoins: boolean;
};

/** A payment from the faucet, or a miner's reward. */
type Gift = {
  to: string;
  /** The amount of each output, in the smallest unit. */
  amounts: string[];
  /** Whether it waits for a block like any other payment. */
  pending?: boolean;
  /** Whether the coins are a miner's reward. */
  mined?: boolean;
};

type Entry = { at: number } & (
  | { accept: string }
  | { give: Gift }
  | { welcome: string }
  /** Sends the newest unspent output of this address away, without its key. */
  | { passOn: string }
  | { mine: number; empty: boolean }
  | { change: Partial<Settings> }
);

const DEFAULTS: Settings = { blockSeconds: 30, welcomeCoins: true };
const START = Date.parse("2025-01-01T00:00:00Z");

const outpoint = ({ txid, vout }: { txid: string; vout: number }) => `${txid}:${vout}`;
const sumOf = (outputs: readonly Output[]) => outputs.reduce((sum, { value }) => sum + value, 0n);

const newState = (firstHeight: number) => ({
  height: firstHeight,
  blockTime: START,
  settings: { ...DEFAULTS },
  transactions: new Map<string, Transaction>(),
  waiting: new Set<Transaction>(),
  /** The txid of the transaction that spent an output, by outpoint. */
  spenders: new Map<string, string>(),
  /** By script, oldest first. */
  histories: new Map<string, Transaction[]>(),
  welcomed: new Set<string>(),
  gifts: 0,
});

export type UtxoLedger = ReturnType<typeof createUtxoLedger>;

export function createUtxoLedger(
  rules: ChainRules,
  journal: State["journal"],
  now: () => number = Date.now,
) {
  let state = newState(rules.firstHeight);

  const historyOf = (script: string) => {
    let history = state.histories.get(script);
    if (!history) state.histories.set(script, (history = []));
    return history;
  };

  const scriptsOf = ({ inputs, outputs }: Transaction) =>
    new Set([...inputs.map(({ output }) => output), ...outputs].map(({ script }) => script));

  const waitingSpenderOf = (output: { txid: string; vout: number }): Transaction | undefined => {
    const spender = state.transactions.get(state.spenders.get(outpoint(output)) ?? "");
    return spender?.block ? undefined : spender;
  };

  const conflictsOf = ({ inputs }: RawTransaction): Transaction[] => [
    ...new Set(inputs.flatMap((input) => waitingSpenderOf(input) ?? [])),
  ];

  const feeOf = (raw: RawTransaction): bigint =>
    sumOf(spentBy(raw).map(({ output }) => output)) - sumOf(raw.outputs);

  /** Waiting transactions can be replaced by one that spends the same outputs and pays enough more. */
  function canReplace(raw: RawTransaction, conflicts: Transaction[]): boolean {
    if (rules.replacementRate === undefined) return false;
    const paid = conflicts.reduce((sum, { fee }) => sum + fee, 0n);
    return feeOf(raw) >= paid + rules.replacementRate * BigInt(raw.size);
  }

  function addTransaction(transaction: Transaction) {
    state.transactions.set(transaction.txid, transaction);
    for (const input of transaction.inputs) state.spenders.set(outpoint(input), transaction.txid);
    for (const script of scriptsOf(transaction)) historyOf(script).push(transaction);
    if (!transaction.block) state.waiting.add(transaction);
  }

  /**
   * Removes a replaced or expired transaction and all that spend its outputs. The outputs that it spent are free again.
   */
  function drop(transaction: Transaction) {
    // It may already be gone, along with another one whose output it spent.
    if (!state.waiting.delete(transaction)) return;
    for (const vout of transaction.outputs.keys()) {
      const spender = waitingSpenderOf({ txid: transaction.txid, vout });
      if (spender) drop(spender);
    }
    state.transactions.delete(transaction.txid);
    for (const input of transaction.inputs) state.spenders.delete(outpoint(input));
    for (const script of scriptsOf(transaction)) {
      const history = historyOf(script);
      history.splice(history.indexOf(transaction), 1);
    }
  }

  function addBlocks(count: number, time: number, empty = false) {
    const block = { height: state.height + 1, time };
    state.height += count;
    state.blockTime = time;
    for (const transaction of state.waiting) {
      const { expiryHeight = Infinity } = transaction;
      if (!empty) {
        transaction.block = block;
        state.waiting.delete(transaction);
      } else if (expiryHeight <= state.height) drop(transaction);
    }
  }

  function addDueBlocks(until: number) {
    const interval = state.settings.blockSeconds * 1000;
    const due = Math.floor((until - state.blockTime) / interval);
    if (due > 0) addBlocks(due, state.blockTime + due * interval);
  }

  const spentBy = (raw: RawTransaction): Input[] =>
    raw.inputs.map((input) => ({
      ...input,
      output: state.transactions.get(input.txid)!.outputs[input.vout]!,
    }));

  function accept(hex: string, at: number) {
    const raw = rules.read(hex);
    const inputs = spentBy(raw);
    const fee = feeOf(raw);
    for (const conflict of conflictsOf(raw)) drop(conflict);
    addTransaction({ ...raw, inputs, fee, isCoinbase: false, seenAt: at });
  }

  const newestGift = (): string =>
    createHash("sha256").update(`${rules.name}:${state.gifts}`).digest("hex");

  function give({ to, amounts, pending, mined = false }: Gift, at: number) {
    state.gifts += 1;
    const txid = newestGift();
    const script = rules.scriptOf(to)!;
    const outputs = amounts.map((value) => ({ value: BigInt(value), script }));
    const from = { txid: txid.split("").reverse().join(""), vout: 0 };
    const paid = { value: sumOf(outputs) + (mined ? 0n : 1000n), script: rules.faucet };
    addTransaction({
      txid,
      hex: "",
      size: 0,
      outputs,
      isCoinbase: mined,
      seenAt: at,
      inputs: mined ? [] : [{ ...from, output: paid }],
      fee: mined ? 0n : 1000n,
      ...(!pending && { block: { height: state.height, time: state.blockTime } }),
    });
  }

  function passOn(address: string, at: number) {
    const script = rules.scriptOf(address)!;
    const coins = (state.histories.get(script) ?? []).flatMap(({ txid, outputs }) =>
      outputs.map((output, vout) => ({ txid, vout, output })),
    );
    const coin = coins.findLast(
      (one) => one.output.script === script && !state.spenders.has(outpoint(one)),
    );
    if (!coin) return;
    state.gifts += 1;
    addTransaction({
      txid: newestGift(),
      hex: "",
      size: 0,
      inputs: [coin],
      outputs: [{ value: coin.output.value - 1000n, script: rules.faucet }],
      fee: 1000n,
      isCoinbase: false,
      seenAt: at,
      block: { height: state.height, time: state.blockTime },
    });
  }

  function applyEntry(entry: Entry) {
    const { at } = entry;
    addDueBlocks(at);
    if ("accept" in entry) accept(entry.accept, at);
    else if ("give" in entry) give(entry.give, at);
    else if ("passOn" in entry) passOn(entry.passOn, at);
    else if ("welcome" in entry) {
      state.welcomed.add(rules.scriptOf(entry.welcome)!);
      give({ to: entry.welcome, amounts: rules.welcome.map(String) }, at);
    } else if ("mine" in entry) addBlocks(entry.mine, Math.max(at, state.blockTime), entry.empty);
    else state.settings = { ...state.settings, ...entry.change };
  }

  const write = journal<Entry>(rules.name, {
    empty: () => {
      state = newState(rules.firstHeight);
    },
    take: applyEntry,
  });

  const read = () => {
    addDueBlocks(now());
    return state;
  };

  const isSpent = (output: { txid: string; vout: number }) => state.spenders.has(outpoint(output));

  return {
    rules,
    read,
    find: (txid: string) => read().transactions.get(txid),
    spenderOf: (txid: string, vout: number) => read().spenders.get(outpoint({ txid, vout })),

    /**
     * An address's transactions, newest first, and its unspent outputs. Undefined if the address isn't on this network.
     */
    activityOf(address: string) {
      const script = rules.scriptOf(address);
      if (script === undefined) return undefined;
      const { settings, welcomed, histories } = read();
      if (settings.welcomeCoins && !welcomed.has(script) && !histories.has(script)) {
        write({ at: now(), welcome: address });
      }
      const heightOf = ({ block }: Transaction) => block?.height ?? Infinity;
      const transactions = (histories.get(script) ?? [])
        .toReversed()
        .toSorted((a, b) => (heightOf(a) === heightOf(b) ? 0 : heightOf(b) - heightOf(a)));
      const unspent = transactions.flatMap((transaction) =>
        transaction.outputs
          .map((output, vout) => ({ txid: transaction.txid, vout, output, transaction }))
          .filter((coin) => coin.output.script === script && !isSpent(coin)),
      );
      return { script, transactions, unspent };
    },

    /** Returns the txid, or throws the node's `BroadcastError`. */
    send(hex: string): string {
      const { transactions, height } = read();
      const raw = rules.read(hex);
      const known = transactions.get(raw.txid);
      if (known) throw new BroadcastError(known.block ? rules.alreadyMined : rules.alreadyWaiting);
      for (const { txid, vout } of raw.inputs) {
        const isMined = isSpent({ txid, vout }) && !waitingSpenderOf({ txid, vout });
        if (isMined || !transactions.get(txid)?.outputs[vout]) {
          throw new BroadcastError(rules.inputsMissing);
        }
      }
      const conflicts = conflictsOf(raw);
      if (conflicts.length > 0 && !canReplace(raw, conflicts))
        throw new BroadcastError(rules.inputsTaken);
      rules.check(
        raw,
        spentBy(raw).map(({ output }) => output),
        { height },
      );
      write({ at: now(), accept: hex });
      return raw.txid;
    },

    /** Adds a history of received and sent payments. The received amounts all differ. */
    past(address: string, transfers: number) {
      for (let index = 0; index < transfers; index += 1) {
        const gift = { to: address, amounts: [String(2_000_000 + index)] };
        write(index % 2 === 0 ? { at: now(), give: gift } : { at: now(), passOn: address });
      }
    },
    /** Returns the txid. */
    give(gift: Gift): string {
      write({ at: now(), give: gift });
      return newestGift();
    },
    /** `empty` blocks leave out the waiting transactions. */
    mine: (blocks: number, empty = false) => write({ at: now(), mine: blocks, empty }),
    change: (change: Partial<Settings>) => write({ at: now(), change }),
  };
}
