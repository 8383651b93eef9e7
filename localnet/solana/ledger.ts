// A small Solana: balances, the history of each address, and which transactions are still valid. Only journal entries
// change its state. Blocks follow the clock. A transaction is included immediately or never.
import { createHash } from "node:crypto";
import { base58 } from "@scure/base";
import { RpcError } from "../jsonRpc";
import type { State } from "../state";
import { feeOf, isSupported, payment, type Transfer, transferOf } from "./programs";
import { type Instruction, parseSolanaTransaction, type SolanaTransaction } from "./transaction";

/**
 * Keeps balances and histories in memory and derives heights, slots and blockhashes from the
 * clock. Commands and `send` don't touch the state directly: they write an entry, whose `take`
 * handler changes it, so replaying the journal rebuilds the same state. `send` checks a
 * transaction with `simulate` first, and `take` simulates it again to get the balances that
 * `addTransaction` stores. Gifts take the same last step through `give`, without a simulation. The
 * two networks have separate ledgers, whose names go into their hashes.
 */
export type Landed = {
  signature: string;
  slot: number;
  /** In seconds. */
  time: number;
  fee: bigint;
  accounts: string[];
  instructions: Instruction[];
};

type Settings = {
  /** Addresses without a history get test coins when their balance is first read. */
  welcomeCoins: boolean;
};

/**
 * `at` is saved with the entry because a replay must use the original time, not the current one.
 * Amounts are strings since JSON has no bigint.
 */
type Entry = { at: number } & (
  | { take: string; isLost?: boolean }
  | { give: string; lamports: string }
  | { passOn: string; lamports: string }
  | { pass: number }
  | { lose: number }
  | { change: Partial<Settings> }
);

const START = Date.parse("2025-01-01T00:00:00Z");
const BLOCK_MS = 400;
const FIRST_HEIGHT = 300_000_000;
/** Slot numbers are higher than block heights, since skipped slots count too. */
const EMPTY_SLOTS = 21_000_000;
/** How many blocks a transaction's blockhash stays valid. */
const VALID_BLOCKS = 150;
const BLOCKS_TO_FINAL = 32;
/**
 * In lamports, so this is 2 SOL.
 */
const WELCOME = 2_000_000_000n;
/** An account's balance must be zero or at least this much. */
export const RENT_EXEMPT_MINIMUM = 890_880n;

// A plain `Uint8Array`, since the encoder doesn't accept a `Buffer` in jsdom tests.
const hashOf = (text: string) => Uint8Array.from(createHash("sha256").update(text).digest());

/**
 * A function, because the maps are changed in place and each reset needs new ones.
 */
const newState = () => ({
  passedBlocks: 0,
  /** How many of the next transactions get lost. */
  losing: 0,
  settings: { welcomeCoins: true } as Settings,
  balances: new Map<string, bigint>(),
  landed: new Map<string, Landed>(),
  /** By address, oldest first. */
  histories: new Map<string, Landed[]>(),
  gifts: 0,
});

/** The node's error for a transaction that fails in simulation. */
const simulationError = (err: unknown, why: string) =>
  new RpcError(-32002, `Transaction simulation failed: ${why}`, { err, logs: [] });

/**
 * `index` is the position in the transaction's account list, where 0 is the fee payer.
 */
const rentError = (index: number) =>
  simulationError(
    { InsufficientFundsForRent: { account_index: index } },
    `Transaction results in an account (${index}) with insufficient funds for rent`,
  );

export type SolanaLedger = ReturnType<typeof createSolanaLedger>;

function createSolanaLedger(name: string, journal: State["journal"], now: () => number = Date.now) {
  let state = newState();
  // A hash has the 32 bytes of a public key, so it passes for an address. Gifts from the faucet
  // don't reduce a balance.
  const faucet = base58.encode(hashOf(`${name} faucet`));

  // One second after `START`, 1000 / 400 rounds down to 2 blocks, giving 300,000,002 plus the
  // blocks passed by command.
  const heightAt = (time: number) =>
    FIRST_HEIGHT + Math.floor((time - START) / BLOCK_MS) + state.passedBlocks;
  // Derived from the height alone, so no blocks need to be stored.
  const blockhashAt = (height: number) => base58.encode(hashOf(`${name} block ${height}`));
  const balanceOf = (address: string) => state.balances.get(address) ?? 0n;

  /** Whether the blockhash is recent enough for a transaction. */
  const isFresh = (blockhash: string) => {
    const height = heightAt(now());
    // Covers ages 0 to 150 inclusive, to agree with `lastValidBlockHeight`: a blockhash from
    // height 1000 still works at 1150, but not at 1151.
    const blocks = Array.from({ length: VALID_BLOCKS + 1 }, (_, age) => blockhashAt(height - age));
    return blocks.includes(blockhash);
  };

  /** Returns the balances after the transaction. Throws the node's error if it would fail. */
  function simulate({ accounts, instructions }: SolanaTransaction): Map<string, bigint> {
    // Works on a copy, so a failing transaction leaves the ledger as it was.
    const after = new Map(accounts.map((address) => [address, balanceOf(address)]));
    const checkRent = () =>
      accounts.forEach((address, index) => {
        const left = after.get(address)!;
        const isChanged = left !== balanceOf(address);
        // An account whose balance doesn't change may stay below the minimum. A changed one may
        // end at 0 or at 890,880, but not at 500,000.
        if (isChanged && left > 0n && left < RENT_EXEMPT_MINIMUM) throw rentError(index);
      });
    const payer = accounts[0]!;
    const afterFee = balanceOf(payer) - feeOf(instructions);
    // Comes before the fee check, which would otherwise report an empty payer as merely short of
    // the fee.
    if (balanceOf(payer) === 0n) {
      const why = "Attempt to debit an account but found no record of a prior credit.";
      throw simulationError("AccountNotFound", why);
    }
    if (afterFee < 0n)
      throw simulationError("InsufficientFundsForFee", "Insufficient funds for fee");
    after.set(payer, afterFee);
    // The fee alone must not leave the payer below the minimum, even if a later transfer would
    // empty the account.
    checkRent();
    instructions.forEach((instruction, index) => {
      const transfer = transferOf(instruction);
      const fail = (error: unknown, why: string) =>
        simulationError(
          { InstructionError: [index, error] },
          `Error processing Instruction ${index}: ${why}`,
        );
      if (!isSupported(instruction))
        throw fail("InvalidInstructionData", "invalid instruction data");
      // Memos and compute budget settings are supported but move nothing.
      if (!transfer) return;
      const { source, destination, lamports } = transfer;
      const left = after.get(source)! - lamports;
      // Coins can only leave the fee payer's account, even if the transaction has other signers.
      if (source !== payer) {
        throw fail("MissingRequiredSignature", "missing required signature for instruction");
      }
      if (left < 0n) throw fail({ Custom: 1 }, "custom program error: 0x1");
      // The source is stored before the destination is read, so a transfer to oneself changes
      // nothing: 5 - 2 = 3, then 3 + 2 = 5.
      after.set(source, left);
      after.set(destination, after.get(destination)! + lamports);
    });
    // Looks at the final balances only, so two transfers of 500,000 can together open a new
    // account.
    checkRent();
    return after;
  }

  // The keys of `after` decide whose history gets the transaction. After a simulation these are
  // all its accounts, including those whose balance stayed the same.
  function addTransaction(
    entry: Omit<Landed, "slot" | "time">,
    at: number,
    after: Map<string, bigint>,
  ) {
    const landed = {
      ...entry,
      slot: heightAt(at) + EMPTY_SLOTS,
      time: Math.floor(at / 1000),
    };
    state.landed.set(landed.signature, landed);
    for (const [address, balance] of after) {
      state.balances.set(address, balance);
      const history = state.histories.get(address) ?? [];
      state.histories.set(address, [...history, landed]);
    }
  }

  function give(transfer: Transfer, at: number) {
    const { source, destination, lamports } = transfer;
    // The counter makes signatures of equal gifts differ. It restarts with the state, so a replay
    // produces the same signatures again.
    state.gifts += 1;
    // Two hashes of 32 bytes give the 64 bytes of a real signature.
    const signature = base58.encode(
      Buffer.concat([hashOf(`${name} gift ${state.gifts}`), hashOf(destination)]),
    );
    const instructions = [payment(transfer)];
    const accounts = [source, destination];
    const fee = feeOf(instructions);
    const after = new Map([[destination, balanceOf(destination) + lamports]]);
    // Only a real address pays: passing on 1,000,000 takes 1,005,000 with the fee.
    if (source !== faucet) after.set(source, balanceOf(source) - lamports - fee);
    addTransaction({ signature, fee, accounts, instructions }, at, after);
  }

  // The journal replays saved entries before it returns, so everything `take` uses must be defined
  // above.
  const write = journal<Entry>(`solana-${name}`, {
    empty: () => {
      state = newState();
    },
    take(entry) {
      const { at } = entry;
      if ("take" in entry) {
        // A lost transaction uses up one loss but costs no fee and leaves no trace in the
        // histories.
        if (entry.isLost) {
          state.losing -= 1;
          return;
        }
        const transaction = parseSolanaTransaction(entry.take);
        const { signatures, accounts, instructions } = transaction;
        const content = { signature: signatures[0]!, fee: feeOf(instructions), accounts };
        // If the simulation throws, nothing has changed yet, and the journal doesn't save the
        // entry.
        addTransaction({ ...content, instructions }, at, simulate(transaction));
      } else if ("give" in entry) {
        const lamports = BigInt(entry.lamports);
        give({ source: faucet, destination: entry.give, lamports }, at);
      } else if ("passOn" in entry) {
        const lamports = BigInt(entry.lamports);
        give({ source: entry.passOn, destination: faucet, lamports }, at);
      } else if ("pass" in entry) state.passedBlocks += entry.pass;
      else if ("lose" in entry) state.losing = entry.lose;
      else state.settings = { ...state.settings, ...entry.change };
    },
  });

  return {
    slot: () => heightAt(now()) + EMPTY_SLOTS,
    height: (isFinal = false) => heightAt(now()) - (isFinal ? BLOCKS_TO_FINAL : 0),
    latestBlockhash() {
      // Read once, so that the blockhash and its last valid height belong to the same block.
      const height = heightAt(now());
      return { blockhash: blockhashAt(height), lastValidBlockHeight: height + VALID_BLOCKS };
    },
    isFresh,
    find: (signature: string) => state.landed.get(signature),
    /** Newest first. */
    historyOf: (address: string) => (state.histories.get(address) ?? []).toReversed(),

    // Reading can write: the welcome coins arrive as a gift, which creates a history. An address
    // that later spends everything therefore gets no second one.
    balance(address: string): bigint {
      if (state.settings.welcomeCoins && !state.histories.has(address)) {
        write({ at: now(), give: address, lamports: String(WELCOME) });
      }
      return balanceOf(address);
    },

    /** Returns the signature, or throws the node's error. */
    send(text: string): string {
      const transaction = parseSolanaTransaction(text);
      const signature = transaction.signatures[0]!;
      if (!isFresh(transaction.blockhash)) {
        throw simulationError("BlockhashNotFound", "Blockhash not found");
      }
      // Lost transactions aren't in `landed`, so the same one can be sent again while its
      // blockhash is fresh.
      if (state.landed.has(signature)) {
        throw simulationError("AlreadyProcessed", "This transaction has already been processed");
      }
      // The result isn't needed here. The call makes failing transactions throw before anything is
      // written, including those about to be lost, which `take` doesn't simulate.
      simulate(transaction);
      write({ at: now(), take: text, ...(state.losing > 0 && { isLost: true }) });
      return signature;
    },

    /** Returns the signature. */
    give(address: string, lamports: string): string {
      write({ at: now(), give: address, lamports });
      // `write` applies the entry before it returns, so the newest item is this gift.
      return state.histories.get(address)!.at(-1)!.signature;
    },
    /** Moves coins from the address to the faucet, without the address's key. */
    passOn: (address: string, lamports: string) => write({ at: now(), passOn: address, lamports }),
    // Adds to the blocks already passed, which ages existing blockhashes without waiting.
    pass: (blocks: number) => write({ at: now(), pass: blocks }),
    // Replaces the remaining number of losses instead of adding to it.
    lose: (transactions: number) => write({ at: now(), lose: transactions }),
    change: (change: Partial<Settings>) => write({ at: now(), change }),
  };
}

export type SolanaLedgers = ReturnType<typeof createSolanaLedgers>;

export function createSolanaLedgers(journal: State["journal"]) {
  const ledgers = {
    main: createSolanaLedger("main", journal),
    test: createSolanaLedger("test", journal),
  };
  return (net: keyof typeof ledgers) => ledgers[net];
}
