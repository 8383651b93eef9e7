/*
 * Answers what a wallet asks about an account's holdings: balances, status, tokens, single
 * outputs, and which outputs to merge. Nothing here changes the ledger; the functions filter, sort
 * and sum the account's outputs as they are at the time of the call. Outputs leave as records, and
 * `findCoins` turns such records back into the ledger's own coins so that a payment can name them.
 * Balances and output values leave as decimal strings, since JSON has no bigint.
 */
import { createHash } from "node:crypto";
import { byAmount, maxSpendable, sum } from "./coinChoice";
import { maxInputs, accountUtxos } from "./drafts";
import type { Coin, Ledger } from "./ledger";
import { ChainError } from "./chainError";
import { KELV, rootOf, type Token } from "./tokens";

/** `totalBalance` is everything the account holds, `pendingBalance` the part that isn't confirmed yet. */
export function balancesOf(ledger: Ledger, owner: string, asset: string) {
  const { coins, isSpendable } = accountUtxos(ledger, owner, asset);
  const free = coins.filter(isSpendable);
  const total = sum(coins);
  const available = sum(free);
  // `txMaxSpendable` can be below `availableBalance`: with at most 4 inputs, five spendable
  // outputs of 10 give 40 of 50.
  return {
    totalBalance: String(total),
    availableBalance: String(available),
    pendingBalance: String(total - available),
    txMaxSpendable: String(maxSpendable(free, maxInputs(ledger, owner, asset))),
    totalNumOfUTXO: coins.length,
  };
}

export function accountStatus(ledger: Ledger, owner: string) {
  const { holders, height, settings } = ledger.read();
  return {
    isFullySynced: settings.synced,
    syncedBlockHeight: settings.synced ? height : height - 1000,
    ...balancesOf(ledger, owner, KELV),
    totalTransactions: ledger.historyOf(owner).length,
    registeredAt: holders.get(owner)?.registeredAt,
  };
}

export function tokenItem(ledger: Ledger, owner: string, token: Token) {
  const root = accountUtxos(ledger, owner, rootOf(token.identifier));
  return {
    ...token,
    ...balancesOf(ledger, owner, token.identifier),
    hasAvailableRootToken: root.coins.some(root.isSpendable),
  };
}

/** The tokens that the account holds or can mint. */
export function tokensOf(ledger: Ledger, owner: string) {
  const { holders, tokens } = ledger.read();
  // Unconfirmed outputs count too, so a token is listed as soon as its transaction is accepted.
  const held = new Set([...(holders.get(owner)?.coins.values() ?? [])].map((coin) => coin.asset));
  return [...tokens.values()]
    .filter(({ identifier }) => held.has(identifier) || held.has(rootOf(identifier)))
    .map((token) => tokenItem(ledger, owner, token));
}

const serialNumberOf = (coin: Coin) => createHash("sha256").update(coin.id).digest("hex");

/** An output as wallets receive it. They send it back to have exactly that one spent. */
const utxoRecord = (coin: Coin) => ({
  txid: coin.tx.txid,
  index: coin.index,
  serialNumber: serialNumberOf(coin),
  value: String(coin.amount),
});

/**
 * `index` wins if both are given. With neither, nothing matches.
 */
type UtxoRef = { txid: string; index?: number; serialNumber?: string };

export function findCoins(
  ledger: Ledger,
  owner: string,
  asset: string,
  utxos: readonly UtxoRef[],
): Coin[] {
  // Spent outputs are found as well, since a transaction keeps all its outputs. `chooseCoins`
  // rejects them as locked.
  const coins = utxos.map(({ txid, index, serialNumber }) =>
    ledger
      .read()
      .transactions.get(txid)
      ?.outputs.find(
        (coin) =>
          coin.owner === owner &&
          coin.asset === asset &&
          (index === undefined ? serialNumberOf(coin) === serialNumber : coin.index === index),
      ),
  );
  // One miss fails the whole list, whether the transaction is unknown or the output has another
  // owner or asset.
  if (coins.includes(undefined)) {
    throw new ChainError("invalid", "A named output is none of this account's.");
  }
  return coins as Coin[];
}

export function listTokenUtxos(
  ledger: Ledger,
  owner: string,
  identifier: string,
  { offset, limit, reversed }: { offset: number; limit: number; reversed: boolean },
) {
  const { coins, isSpendable } = accountUtxos(ledger, owner, identifier);
  const sorted = coins.filter(isSpendable).sort(byAmount);
  if (reversed) sorted.reverse();
  return sorted.slice(offset, offset + limit).map((coin) => {
    const { value, ...record } = utxoRecord(coin);
    return { ...record, nvt: { identifier, amount: value } };
  });
}

/**
 * Groups of the smallest outputs, each to be merged into one, to get down to `kept` outputs. That can take several
 * rounds. Outputs below `dust` are ignored.
 */
export function consolidationPlan(
  ledger: Ledger,
  owner: string,
  { kept, dust }: { kept: number; dust: bigint },
) {
  const { coins, isSpendable } = accountUtxos(ledger, owner, KELV);
  const sorted = coins.filter((coin) => isSpendable(coin) && coin.amount >= dust).sort(byAmount);
  const most = maxInputs(ledger, owner, KELV);
  const groups: Coin[][] = [];
  let excess = sorted.length - kept;
  let index = 0;
  while (excess > 0) {
    // Merging n outputs into one removes n - 1, hence `excess + 1`. With 10 outputs, 3 to keep and
    // at most 4 inputs, the groups have 4, 4 and 2 outputs, and `excess` goes 7, 4, 1, 0.
    const group = sorted.slice(index, index + Math.min(most, excess + 1));
    // A lone output can't be merged. Without this stop, an empty group would raise `excess` by one
    // each time and the loop would never end.
    if (group.length < 2) break;
    groups.push(group);
    index += group.length;
    excess -= group.length - 1;
  }
  return groups.map((group) => group.map(utxoRecord));
}
