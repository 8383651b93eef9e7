// A small chain of outputs, for Bitcoin and Zcash alike: who can spend what, what waits for a block, what each
// address saw. The rules of the one chain or the other say what a transaction is and when it is refused. Only the
// entries of its journal change it, and whoever looks first gets the blocks that have come due since.
import { createHash } from "node:crypto";
import type { State } from "../state";

export type Output = { value: bigint; script: string };

/** A transaction as its bytes tell it. */
export type RawTransaction = {
  txid: string;
  hex: string;
  size: number;
  inputs: { txid: string; vout: number }[];
  outputs: Output[];
  /** The last height whose block may take it. */
  expiryHeight?: number;
};

type Input = { txid: string; vout: number; output: Output };

export type Transaction = Omit<RawTransaction, "inputs"> & {
  inputs: Input[];
  fee: bigint;
  isCoinbase: boolean;
  seenAt: number;
  /** Missing while it waits for a block. */
  block?: { height: number; time: number };
};

/** Why a node doesn't take a transaction, in its own words. */
export class Refusal extends Error {}

export type ChainRules = {
  /** Names the ledger's file. */
  name: string;
  firstHeight: number;
  /** Throws a `Refusal` for bytes that are no transaction. */
  read(hex: string): RawTransaction;
  /** Undefined for an address of another chain or net. */
  scriptOf(address: string): string | undefined;
  /** What only this chain asks for: signatures, fee, dust, expiry. Throws a `Refusal`. */
  check(raw: RawTransaction, spent: Output[], chain: { height: number }): void;
  alreadyMined: string;
  alreadyWaiting: string;
  inputsMissing: string;
  inputsTaken: string;
  /** What a transaction must pay more, for each of its bytes, to take the place of those that wait with its inputs. */
  replacementRate?: bigint;
  /** Whoever pays the gifts; nobody has the key of this script. */
  faucet: string;
  /** What an address holds when it is seen first, in the smallest unit. */
  welcome: readonly bigint[];
};

type Settings = {
  blockSeconds: number;
  /** Addresses hold test coins when they are seen first. */
  welcomeCoins: boolean;
};

/** A payment out of nowhere. */
type Gift = {
  to: string;
  /** Of each output, in the smallest unit. */
  amounts: string[];
  /** It waits for a block like any other payment. */
  pending?: boolean;
  /** New coins of a miner. */
  mined?: boolean;
};

type Entry = { at: number } & (
  | { accept: string }
  | { give: Gift }
  | { welcome: string }
  /** Sends the newest coin of this address away, without its key. */
  | { passOn: string }
  | { mine: number; empty: boolean }
  | { change: Partial<Settings> }
);

const DEFAULTS: Settings = { blockSeconds: 30, welcomeCoins: true };
const START = Date.parse("2025-01-01T00:00:00Z");

const outpoint = ({ txid, vout }: { txid: string; vout: number }) => `${txid}:${vout}`;
const sumOf = (outputs: readonly Output[]) => outputs.reduce((sum, { value }) => sum + value, 0n);

const emptyBook = (firstHeight: number) => ({
  height: firstHeight,
  blockTime: START,
  settings: { ...DEFAULTS },
  transactions: new Map<string, Transaction>(),
  waiting: new Set<Transaction>(),
  /** Which transaction has spent an outpoint. */
  spenders: new Map<string, string>(),
  /** By script, oldest first. */
  histories: new Map<string, Transaction[]>(),
  welcomed: new Set<string>(),
  gifts: 0,
});

export type OutputLedger = ReturnType<typeof openOutputLedger>;

export function openOutputLedger(
  rules: ChainRules,
  journal: State["journal"],
  now: () => number = Date.now,
) {
  let book = emptyBook(rules.firstHeight);

  const historyOf = (script: string) => {
    let history = book.histories.get(script);
    if (!history) book.histories.set(script, (history = []));
    return history;
  };

  const scriptsOf = ({ inputs, outputs }: Transaction) =>
    new Set([...inputs.map(({ output }) => output), ...outputs].map(({ script }) => script));

  const waitingSpenderOf = (place: { txid: string; vout: number }): Transaction | undefined => {
    const spender = book.transactions.get(book.spenders.get(outpoint(place)) ?? "");
    return spender?.block ? undefined : spender;
  };

  const rivalsOf = ({ inputs }: RawTransaction): Transaction[] => [
    ...new Set(inputs.flatMap((input) => waitingSpenderOf(input) ?? [])),
  ];

  const feeOf = (raw: RawTransaction): bigint =>
    sumOf(spentBy(raw).map(({ output }) => output)) - sumOf(raw.outputs);

  /** Those who wait with the same inputs give way to whoever pays more. */
  function canReplace(raw: RawTransaction, rivals: Transaction[]): boolean {
    if (rules.replacementRate === undefined) return false;
    const paid = rivals.reduce((sum, { fee }) => sum + fee, 0n);
    return feeOf(raw) >= paid + rules.replacementRate * BigInt(raw.size);
  }

  function post(transaction: Transaction) {
    book.transactions.set(transaction.txid, transaction);
    for (const input of transaction.inputs) book.spenders.set(outpoint(input), transaction.txid);
    for (const script of scriptsOf(transaction)) historyOf(script).push(transaction);
    if (!transaction.block) book.waiting.add(transaction);
  }

  /** A transaction that no block can take any more is gone, with all that spend it, and its inputs are free again. */
  function drop(transaction: Transaction) {
    for (const vout of transaction.outputs.keys()) {
      const heir = waitingSpenderOf({ txid: transaction.txid, vout });
      if (heir) drop(heir);
    }
    book.waiting.delete(transaction);
    book.transactions.delete(transaction.txid);
    for (const input of transaction.inputs) book.spenders.delete(outpoint(input));
    for (const script of scriptsOf(transaction)) {
      const history = historyOf(script);
      history.splice(history.indexOf(transaction), 1);
    }
  }

  function addBlocks(count: number, time: number, empty = false) {
    const block = { height: book.height + 1, time };
    book.height += count;
    book.blockTime = time;
    for (const transaction of book.waiting) {
      const { expiryHeight = Infinity } = transaction;
      if (!empty) {
        transaction.block = block;
        book.waiting.delete(transaction);
      } else if (expiryHeight <= book.height) drop(transaction);
    }
  }

  function passTime(until: number) {
    const interval = book.settings.blockSeconds * 1000;
    const due = Math.floor((until - book.blockTime) / interval);
    if (due > 0) addBlocks(due, book.blockTime + due * interval);
  }

  const spentBy = (raw: RawTransaction): Input[] =>
    raw.inputs.map((input) => ({
      ...input,
      output: book.transactions.get(input.txid)!.outputs[input.vout]!,
    }));

  function accept(hex: string, at: number) {
    const raw = rules.read(hex);
    const inputs = spentBy(raw);
    const fee = feeOf(raw);
    for (const rival of rivalsOf(raw)) drop(rival);
    post({ ...raw, inputs, fee, isCoinbase: false, seenAt: at });
  }

  const newestGift = (): string =>
    createHash("sha256").update(`${rules.name}:${book.gifts}`).digest("hex");

  function give({ to, amounts, pending, mined = false }: Gift, at: number) {
    book.gifts += 1;
    const txid = newestGift();
    const script = rules.scriptOf(to)!;
    const outputs = amounts.map((value) => ({ value: BigInt(value), script }));
    const from = { txid: txid.split("").reverse().join(""), vout: 0 };
    const paid = { value: sumOf(outputs) + (mined ? 0n : 1000n), script: rules.faucet };
    post({
      txid,
      hex: "",
      size: 0,
      outputs,
      isCoinbase: mined,
      seenAt: at,
      inputs: mined ? [] : [{ ...from, output: paid }],
      fee: mined ? 0n : 1000n,
      ...(!pending && { block: { height: book.height, time: book.blockTime } }),
    });
  }

  function passOn(address: string, at: number) {
    const script = rules.scriptOf(address)!;
    const coins = (book.histories.get(script) ?? []).flatMap(({ txid, outputs }) =>
      outputs.map((output, vout) => ({ txid, vout, output })),
    );
    const coin = coins.findLast(
      (one) => one.output.script === script && !book.spenders.has(outpoint(one)),
    );
    if (!coin) return;
    book.gifts += 1;
    post({
      txid: newestGift(),
      hex: "",
      size: 0,
      inputs: [coin],
      outputs: [{ value: coin.output.value - 1000n, script: rules.faucet }],
      fee: 1000n,
      isCoinbase: false,
      seenAt: at,
      block: { height: book.height, time: book.blockTime },
    });
  }

  function take(entry: Entry) {
    const { at } = entry;
    passTime(at);
    if ("accept" in entry) accept(entry.accept, at);
    else if ("give" in entry) give(entry.give, at);
    else if ("passOn" in entry) passOn(entry.passOn, at);
    else if ("welcome" in entry) {
      book.welcomed.add(rules.scriptOf(entry.welcome)!);
      give({ to: entry.welcome, amounts: rules.welcome.map(String) }, at);
    } else if ("mine" in entry) addBlocks(entry.mine, Math.max(at, book.blockTime), entry.empty);
    else book.settings = { ...book.settings, ...entry.change };
  }

  const write = journal<Entry>(rules.name, {
    empty: () => {
      book = emptyBook(rules.firstHeight);
    },
    take,
  });

  const read = () => {
    passTime(now());
    return book;
  };

  const isSpent = (place: { txid: string; vout: number }) => book.spenders.has(outpoint(place));

  return {
    rules,
    read,
    find: (txid: string) => read().transactions.get(txid),
    spenderOf: (txid: string, vout: number) => read().spenders.get(outpoint({ txid, vout })),

    /** What concerns an address, newest first; undefined for one that isn't of this net. */
    look(address: string) {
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

    /** Gives the txid, or throws the node's `Refusal`. */
    send(hex: string): string {
      const { transactions, height } = read();
      const raw = rules.read(hex);
      const known = transactions.get(raw.txid);
      if (known) throw new Refusal(known.block ? rules.alreadyMined : rules.alreadyWaiting);
      for (const { txid, vout } of raw.inputs) {
        const isMined = isSpent({ txid, vout }) && !waitingSpenderOf({ txid, vout });
        if (isMined || !transactions.get(txid)?.outputs[vout]) {
          throw new Refusal(rules.inputsMissing);
        }
      }
      const rivals = rivalsOf(raw);
      if (rivals.length > 0 && !canReplace(raw, rivals)) throw new Refusal(rules.inputsTaken);
      rules.check(
        raw,
        spentBy(raw).map(({ output }) => output),
        { height },
      );
      write({ at: now(), accept: hex });
      return raw.txid;
    },

    /** A history, received and sent. Each amount is another one. */
    past(address: string, transfers: number) {
      for (let at = 0; at < transfers; at += 1) {
        const gift = { to: address, amounts: [String(2_000_000 + at)] };
        write(at % 2 === 0 ? { at: now(), give: gift } : { at: now(), passOn: address });
      }
    },
    /** Gives the txid. */
    give(gift: Gift): string {
      write({ at: now(), give: gift });
      return newestGift();
    },
    /** `empty` blocks take no waiting transaction. */
    mine: (blocks: number, empty = false) => write({ at: now(), mine: blocks, empty }),
    change: (change: Partial<Settings>) => write({ at: now(), change }),
  };
}
