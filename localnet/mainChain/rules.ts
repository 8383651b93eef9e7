// What the chain requires of a transaction, whoever wrote it: it only spends the sender's own unspent outputs, and
// except for registering, minting, and burning tokens, the new outputs and the sender's fee add up to what was spent.
import type { Chain, Coin } from "./ledger";
import { ChainError } from "./chainError";
import { KELV, rootOf } from "./tokens";
import type { Draft } from "./transaction";

/**
 * Throws a ChainError if the draft breaks a rule and returns nothing otherwise. The checks go from
 * form to token to inputs to balance, and the first failure decides the error.
 */
export function checkDraft(draft: Draft, chain: Chain, isSpendable: (coin: Coin) => boolean): void {
  const { kind, from, token, terms } = draft;
  const isRegistration = kind === "registration";
  if (kind === "coinbase" || isRegistration !== (terms !== undefined)) {
    throw new ChainError("invalid", "Nobody can send such a transaction.");
  }
  // Without a token, only a transfer can pass. With one, a registration needs an identifier the
  // chain doesn't have yet, and other kinds need one it has.
  if (token === undefined ? kind !== "transfer" : chain.tokens.has(token) === isRegistration) {
    throw new ChainError("invalid", "There is no such token.");
  }

  // KELV starts at zero so that the fee is checked even if no KELV moves.
  const left = new Map<string, bigint>([[KELV, 0n]]);
  const count = (asset: string, amount: bigint) =>
    left.set(asset, (left.get(asset) ?? 0n) + amount);
  let hasRoot = false;
  if (new Set(draft.inputs).size < draft.inputs.length) {
    throw new ChainError("invalid", "An output is named twice.");
  }
  for (const id of draft.inputs) {
    const coin = chain.coins.get(id);
    if (!coin || coin.owner !== from) {
      throw new ChainError("final", "An output does not belong to the sending account.");
    }
    if (!isSpendable(coin))
      throw new ChainError("locked", "An output is in use by another transaction.");
    hasRoot ||= token !== undefined && coin.asset === rootOf(token);
    count(coin.asset, coin.amount);
  }
  for (const { asset, amount } of draft.outputs) count(asset, -BigInt(amount));

  // Tests inputs minus outputs: 100 KELV sub-units in, 70 and 25 out leaves 5, which must equal
  // the fee, or zero if sponsored. A mint's root asset reaches the last line, so it must come back
  // in full.
  const isBalanced = ([asset, amount]: [string, bigint]): boolean => {
    if (asset === KELV) {
      return amount === (draft.sponsoredUntil === undefined ? BigInt(draft.fee) : 0n);
    }
    if (asset === token && kind === "mint") return amount < 0n && hasRoot;
    if (asset === token && kind === "burn") return amount > 0n;
    if (isRegistration && token && asset === rootOf(token)) return amount < 0n;
    return amount === 0n;
  };
  if (![...left].every(isBalanced)) {
    throw new ChainError("final", "What comes out is not what went in.");
  }
}
