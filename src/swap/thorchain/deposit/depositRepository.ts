// Presents the deposits of Thorchain orders as kept transfers, so that other payments from the same wallets take them
// into account.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { count, text, strictListOf } from "@/base/validation/schemas";
import type { KeptTransfer, TransferRepository } from "@/otherassets/kept/keptTransfer";
import { getThorchainCoinMeta } from "../relay/thorchainCoins";
import { forgetThorchainHashes } from "../relay/thorchainQueryKeys";
import { useThorchainOrderCacheStore } from "../relay/useThorchainOrderCacheStore";
import {
  type ThorchainCoinDepositRecord,
  attemptHashesOf,
  useThorchainDepositStore,
} from "./useThorchainDepositStore";

type Deposit = ThorchainCoinDepositRecord;

/**
 * Text that isn't valid JSON gives an empty object, so each field read from a damaged record is
 * undefined instead of throwing.
 */
const parseJson = (json: string): Record<string, unknown> => {
  try {
    return fieldsOf(JSON.parse(json));
  } catch {
    return {};
  }
};

/** Undefined if the record doesn't say which wallet paid, or if a Zcash record can't be read. */
function transferOf(deposit: Deposit): KeptTransfer | undefined {
  // The order's id becomes the transfer's `key` and the transaction hash its `id`. `depositOf`
  // swaps them back.
  const { orderId: key, txHash: id, networkMode, network, address, ...rest } = deposit;
  if (!networkMode || !network || !address) return undefined;
  // Records from before these fields existed get defaults. A missing `mayBeInFlight` counts as
  // true, so a deposit whose fate is unclear is treated as possibly sent.
  const { serialized: bytes, fee = "0", signedAt = 0, mayBeInFlight = true, ...more } = rest;
  const transfer: KeptTransfer = {
    ...more,
    id,
    bytes,
    fee,
    signedAt,
    mayBeInFlight,
    key,
    isOrder: true,
    sender: { networkMode, network, address },
    isSent: more.isSent || more.submitted,
  };
  // A Tron deposit's expiration isn't stored in a field of its own. It's read from the signed
  // transaction, so `depositOf` doesn't need to save it.
  if (network === "tron") {
    return { ...transfer, expiration: count(fieldsOf(parseJson(bytes).raw_data).expiration) };
  }
  // `serialized` is a JSON wrapper on Zcash, where the raw transaction is under `hex`. Without
  // `hex` there's nothing to send again, so the record is left out.
  if (network !== "zcash") return transfer;
  const { hex, outpoints, expiryHeight } = parseJson(bytes);
  const raw = text(hex);
  return raw
    ? {
        ...transfer,
        bytes: raw,
        outpoints: strictListOf(text)(outpoints),
        expiryHeight: count(expiryHeight),
      }
    : undefined;
}

/**
 * The inverse of `transferOf`. On Zcash the outpoints and the expiry height go inside the JSON, so
 * the record's own `outpoints` stays undefined. On other chains the list is copied.
 */
function depositOf(transfer: KeptTransfer): Deposit {
  const { id: txHash, key: orderId, sender, bytes, outpoints, expiryHeight } = transfer;
  const isZcash = sender.network === "zcash";
  const { fee, signedAt, nonce, lastValidBlockHeight, rentExemptMinimum } = transfer;
  const { mayBeInFlight, isSent, isGivenUp, earlier } = transfer;
  return {
    orderId,
    txHash,
    serialized: isZcash
      ? JSON.stringify({ hex: bytes, txid: txHash, outpoints, expiryHeight })
      : bytes,
    lastValidBlockHeight,
    mayBeInFlight,
    ...sender,
    fee,
    signedAt,
    nonce,
    outpoints: isZcash || !outpoints ? undefined : [...outpoints],
    rentExemptMinimum,
    isSent,
    isGivenUp,
    earlier: earlier && [...earlier],
  };
}

async function readOutpoints(hex: string): Promise<string[] | undefined> {
  // This import is outside the `try`, so code that fails to load rejects the call and isn't
  // mistaken for a damaged record.
  const { bitcoinOutpointsOf } = await import("@/otherassets/chains/bitcoin/bitcoinTransaction");
  try {
    return bitcoinOutpointsOf(hex);
  } catch {
    // A damaged record must not block all other payments.
    return undefined;
  }
}

/** Older records contain neither the wallet nor the network, so both are taken from the order. */
async function completeOldRecords(timeout: number): Promise<void> {
  const { deposits, replace } = useThorchainDepositStore.getState();
  const isComplete = ({ network, submitted }: Deposit) => submitted || network !== undefined;
  const old = Object.values(deposits).filter((deposit) => !isComplete(deposit));
  if (old.length === 0) return;
  // The result isn't checked. Without its order in the cache, a record is skipped below and stays
  // as it is until `whenLoaded` runs again.
  await useThorchainOrderCacheStore.persist.whenLoaded(timeout);
  const { orders } = useThorchainOrderCacheStore.getState();
  for (const deposit of old) {
    // Orders are cached under the network mode and the id. For order "abc", the key "MAIN_NET:abc"
    // ends with ":abc", and cutting off those 4 characters leaves "MAIN_NET". The colon keeps "bc"
    // from matching too.
    const ending = `:${deposit.orderId}`;
    const [storeKey, order] = Object.entries(orders).find(([key]) => key.endsWith(ending)) ?? [];
    const network = getThorchainCoinMeta(order?.coin_chain)?.walletNetwork;
    if (!storeKey || !order?.coin_address || !network) continue;
    const networkMode = storeKey.slice(0, -ending.length);
    const address = order.coin_address.trim();
    // Old Bitcoin records don't list the coins they spend, so these are decoded from the signed
    // transaction.
    const outpoints =
      network === "bitcoin" ? await readOutpoints(deposit.serialized) : deposit.outpoints;
    replace({ ...deposit, networkMode, network, address, outpoints });
  }
}

/**
 * `all` returns the same array until the store holds another `deposits` object. This relies on the
 * store replacing that object with each change; a change made in place would go unnoticed.
 */
let cached: { from: object; all: readonly KeptTransfer[] } | undefined;

export const thorchainDepositRepository: TransferRepository = {
  async whenLoaded(timeout) {
    if (!(await useThorchainDepositStore.persist.whenLoaded(timeout))) return false;
    // This has to finish before `all` is read, since `transferOf` leaves out records that don't
    // name their wallet.
    await completeOldRecords(timeout);
    return true;
  },
  all() {
    const { deposits } = useThorchainDepositStore.getState();
    if (cached?.from !== deposits) {
      const all = Object.values(deposits).flatMap((deposit) => transferOf(deposit) ?? []);
      cached = { from: deposits, all };
    }
    return cached.all;
  },
  put: (transfer) => useThorchainDepositStore.getState().replace(depositOf(transfer)),
  remove({ key, sender }) {
    const { deposits, clear } = useThorchainDepositStore.getState();
    const deposit = deposits[key];
    // A deposit that the relay knows about stays, because `canExecuteThorchainCoinDeposit` relies
    // on it to refuse a second payment.
    if (!deposit || deposit.submitted) return;
    clear(key);
    // The hashes come from the record read before `clear`, so they're still available here.
    forgetThorchainHashes(sender.networkMode, key, attemptHashesOf(deposit));
  },
  flush: () => useThorchainDepositStore.persist.flush(),
  subscribe: (listener) => useThorchainDepositStore.subscribe(listener),
};
