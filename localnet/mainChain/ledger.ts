// The state of one main chain: who owns which outputs, which transactions are waiting for a block, and each account's
// history. Replaying its journal after a restart restores the same state. No timer makes the blocks: each read first
// adds those that have come due.
import type { State } from "../state";
import { addressFor, fingerprintOf, ownerOf, parseAddress } from "./addresses";
import { type NetworkName, networkNames } from "./networks";
import { ChainError } from "./chainError";
import { checkDraft } from "./rules";
import {
  type PastTransaction,
  type Seed,
  seededPast,
  serviceAddress,
  welcomeCoins,
} from "./testCoins";
import { dolvOf, type Token } from "./tokens";
import { bindingOf, type Draft, verifySigned, parseDraft, txidOf } from "./transaction";

export type Coin = {
  id: string;
  index: number;
  owner: string;
  asset: string;
  amount: bigint;
  role?: "change" | "fee";
  tx: Transaction;
  spent: boolean;
};

export type Transaction = {
  txid: string;
  kind: Draft["kind"];
  /** The sender. Payments by the local network itself have one too, although they spend no outputs. */
  from: string;
  inputs: Coin[];
  outputs: Coin[];
  fee: bigint;
  memo?: string;
  token?: string;
  timestamp: number;
  /** Missing until it's mined. */
  height?: number;
};

type Holder = {
  owner: string;
  /** In ms. Missing if the address was paid but never registered. */
  registeredAt?: number;
  /** Only unspent ones. */
  coins: Map<string, Coin>;
  /** Oldest block first, unconfirmed transactions last. */
  history: Transaction[];
  isSorted: boolean;
};

type Settings = {
  blockSeconds: number;
  /** Whether new accounts get test coins. */
  welcomeCoins: boolean;
  /** If false, accounts report that they're still syncing. */
  synced: boolean;
  /** What the sponsor has left for other people's fees, in KELV sub-units. */
  sponsorFunds: string;
};

type Entry = { at: number } & (
  | { accept: string }
  | { issue: string }
  | { register: string; welcomeCoins: boolean }
  | { mine: number }
  | { change: Partial<Settings> }
  | { seed: Seed }
);

/** Confirmations that an output needs before it can be spent, its own block included. */
const BLOCKS_UNTIL_SPENDABLE = 3;
const CHAIN_START = { height: 1_000_000, time: Date.parse("2024-01-01T00:00:00Z") };
const DEFAULTS: Settings = {
  blockSeconds: 5,
  welcomeCoins: true,
  synced: true,
  sponsorFunds: "1000000000000",
};

const heightOf = ({ height = Number.MAX_SAFE_INTEGER }: Transaction) => height;

const newChain = (network: NetworkName) => ({
  height: CHAIN_START.height,
  /** When the last block was made. */
  blockTime: CHAIN_START.time,
  settings: { ...DEFAULTS },
  transactions: new Map<string, Transaction>(),
  coins: new Map<string, Coin>(),
  waiting: [] as Transaction[],
  holders: new Map<string, Holder>(),
  /** Owners by the fingerprint of their address. */
  owners: new Map<string, string>(),
  tokens: new Map<string, Token>([[dolvOf(network).identifier, dolvOf(network)]]),
  /** Minted minus burned, by token. */
  supply: new Map<string, bigint>(),
});

export type Chain = ReturnType<typeof newChain>;
export type Ledger = ReturnType<typeof createLedger>;

function createLedger(
  network: NetworkName,
  journal: State["journal"],
  now: () => number = Date.now,
) {
  let chain = newChain(network);

  function addBlocks(count: number, time: number) {
    for (const tx of chain.waiting) tx.height = chain.height + 1;
    chain.waiting = [];
    chain.height += count;
    chain.blockTime = time;
  }

  function addDueBlocks(until: number) {
    const interval = chain.settings.blockSeconds * 1000;
    const due = Math.floor((until - chain.blockTime) / interval);
    if (due > 0) addBlocks(due, chain.blockTime + due * interval);
  }

  function holder(owner: string): Holder {
    let found = chain.holders.get(owner);
    if (!found) {
      found = { owner, coins: new Map(), history: [], isSorted: true };
      chain.holders.set(owner, found);
      chain.owners.set(fingerprintOf(owner), owner);
    }
    return found;
  }

  /** Adds a transaction that was already checked. */
  function addTransaction(
    draft: Draft,
    txid: string,
    timestamp: number,
    height?: number,
  ): Transaction {
    const inputs = draft.inputs.map((id) => chain.coins.get(id)!);
    const { kind, from, memo, token } = draft;
    const fee = BigInt(draft.fee);
    const sent = { txid, kind, from, inputs, fee, memo, token };
    const tx: Transaction = { ...sent, outputs: [], timestamp, height };
    for (const coin of inputs) {
      coin.spent = true;
      holder(coin.owner).coins.delete(coin.id);
    }
    tx.outputs = draft.outputs.map(({ to, asset, amount, role }, index) => {
      const id = `${txid}:${index}`;
      const coin = { id, index, owner: to, asset, amount: BigInt(amount), role, tx, spent: false };
      chain.coins.set(id, coin);
      holder(to).coins.set(id, coin);
      return coin;
    });
    for (const owner of new Set([from, ...tx.outputs.map((coin) => coin.owner)])) {
      const seenBy = holder(owner);
      seenBy.history.push(tx);
      seenBy.isSorted &&= height === undefined;
    }
    chain.transactions.set(txid, tx);
    if (height === undefined) chain.waiting.push(tx);
    return tx;
  }

  function accept(text: string, at: number) {
    const draft = parseDraft(text);
    const { token, terms } = draft;
    if (token && terms) chain.tokens.set(token, { identifier: token, ...terms });
    if (token) {
      const sumOf = (coins: readonly { asset: string; amount: string | bigint }[]) =>
        coins.reduce((sum, { asset, amount }) => sum + (asset === token ? BigInt(amount) : 0n), 0n);
      const spent = sumOf(draft.inputs.map((id) => chain.coins.get(id)!));
      const supply = chain.supply.get(token) ?? 0n;
      chain.supply.set(token, supply + sumOf(draft.outputs) - spent);
    }
    if (draft.sponsoredUntil !== undefined) {
      chain.settings.sponsorFunds = String(BigInt(chain.settings.sponsorFunds) - BigInt(draft.fee));
    }
    addTransaction(draft, txidOf(text), at);
  }

  const addTransactions = (past: Iterable<PastTransaction>) => {
    for (const { draft, txid, timestamp, height } of past)
      addTransaction(draft, txid, timestamp, height);
  };

  function applyEntry(entry: Entry) {
    const { at } = entry;
    addDueBlocks(at);
    // Welcome coins and seeded ones go into a block far enough back that they can be spent immediately.
    const height = chain.height - BLOCKS_UNTIL_SPENDABLE + 1;
    if ("accept" in entry) {
      accept(entry.accept, at);
    } else if ("issue" in entry) {
      const draft = parseDraft(entry.issue);
      // A mining reward is created with its block, so it's never waiting for one.
      addTransaction(
        draft,
        txidOf(entry.issue),
        at,
        draft.kind === "coinbase" ? chain.height : undefined,
      );
    } else if ("register" in entry) {
      holder(entry.register).registeredAt = at;
      if (entry.welcomeCoins) {
        addTransactions(welcomeCoins(network, entry.register, { timestamp: at, height }));
      }
    } else if ("mine" in entry) {
      addBlocks(entry.mine, Math.max(at, chain.blockTime));
    } else if ("change" in entry) {
      chain.settings = { ...chain.settings, ...entry.change };
    } else {
      const { blockSeconds } = chain.settings;
      addTransactions(seededPast(network, entry.seed, { timestamp: at, height, blockSeconds }));
    }
  }

  const write = journal<Entry>(`chain-${network}`, {
    empty: () => {
      chain = newChain(network);
    },
    take: applyEntry,
  });

  /** The current state, including the blocks that have come due. */
  const read = (): Chain => {
    addDueBlocks(now());
    return chain;
  };

  const isSpendable = ({ tx, spent }: Coin): boolean =>
    !spent && tx.height !== undefined && read().height - tx.height + 1 >= BLOCKS_UNTIL_SPENDABLE;

  return {
    network,
    now,
    read,
    /** Where one of the local network's services receives coins. */
    serviceAddress: (service: string) => serviceAddress(network, service),
    isSpendable,
    historyOf(owner: string): readonly Transaction[] {
      const found = read().holders.get(owner);
      if (found && !found.isSorted) {
        found.history.sort((a, b) => heightOf(a) - heightOf(b));
        found.isSorted = true;
      }
      return found?.history ?? [];
    },
    /** Registers an account. The first time, it gets test coins if `welcomeCoins` is set. */
    register(owner: string) {
      const { holders, settings } = read();
      if (holders.get(owner)?.registeredAt !== undefined) return;
      write({ at: now(), register: owner, welcomeCoins: settings.welcomeCoins });
    },
    /** Accepts a signed transaction. Sending the same one again has no effect. */
    send(packed: string, txid: string): Transaction {
      const { draft: text, key, sponsorBinding } = verifySigned(packed);
      if (txidOf(text) !== txid)
        throw new ChainError("invalid", "The txid is another transaction's.");
      const known = read().transactions.get(txid);
      if (known) return known;
      const draft = parseDraft(text);
      const kind = parseAddress(network, draft.from)?.kind;
      if (!kind || ownerOf(network, addressFor(kind, key)) !== draft.from) {
        throw new ChainError("final", "The key does not belong to the sending account.");
      }
      if (draft.sponsoredUntil !== undefined) {
        if (sponsorBinding !== bindingOf("sponsor", text)) {
          throw new ChainError("final", "The sponsor has not agreed to this transaction.");
        }
        if (now() > draft.sponsoredUntil) {
          throw new ChainError("sponsorshipExpired", "The sponsored transaction has expired.");
        }
      }
      checkDraft(draft, read(), isSpendable);
      write({ at: now(), accept: text });
      return read().transactions.get(txid)!;
    },
    /** Pays coins without spending any outputs: payments by the local network's counterparties, and mining rewards. */
    issue(
      draft: Pick<Draft, "kind" | "nonce" | "from" | "outputs" | "memo" | "token">,
    ): Transaction {
      const text = JSON.stringify({ ...draft, inputs: [], fee: "0" } satisfies Draft);
      write({ at: now(), issue: text });
      return read().transactions.get(txidOf(text))!;
    },
    mine: (blocks: number) => write({ at: now(), mine: blocks }),
    change: (change: Partial<Settings>) => write({ at: now(), change }),
    seed: (order: Seed) => write({ at: now(), seed: order }),
  };
}

export type MainChain = (network: NetworkName) => Ledger;

/** One chain per network, each with its own accounts and coins. */
export function createMainChain(journal: State["journal"]): MainChain {
  const ledgers = new Map(networkNames.map((name) => [name, createLedger(name, journal)]));
  return (network) => ledgers.get(network)!;
}
