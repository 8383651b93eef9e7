// TRX is sent to Thorchain's vault as a transfer with a memo, which costs extra.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { isTronAddress, tronAddressOf } from "@/base/addresses/tronAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { bandwidthFeeSun, estimateRequiredBandwidth } from "@/otherassets/chains/tron/tronFees";
import {
  getTronAccountResource,
  getTronChainParameter,
  getTrxBalance,
  isTronAccountActivated,
} from "@/otherassets/chains/tron/tronReads";
import { createTrxTransaction, signTronTransaction } from "@/otherassets/chains/tron/tronTransfers";
import { assert, createTransferParser } from "../checkDeposit";
import { type DepositAdapter, rethrowAs } from "../depositAdapter";
import { ThorchainDepositError } from "../depositFailure";

/**
 * Both the limit for a real memo and the length of the quote's sample, so a quote allows for the
 * longest memo accepted.
 */
const MAX_MEMO_BYTES = 256;

/**
 * Tron addresses are case-sensitive Base58, so they are trimmed but never lowercased.
 */
const addressOf = (address: string) => (isTronAddress(address.trim()) ? address.trim() : undefined);

/** If `to` has no account yet, the fee includes activating it. */
async function feeOf(
  networkMode: NetworkMode,
  transaction: { raw_data_hex: string },
  { from, to }: { from: string; to: string },
): Promise<bigint> {
  // A sender paying itself counts as active without asking the node. The quote relies on this to
  // leave activation out of its fee.
  const [resources, perByte, perMemo, isActive] = await Promise.all([
    getTronAccountResource(networkMode, from),
    getTronChainParameter(networkMode, "getTransactionFee"),
    getTronChainParameter(networkMode, "getMemoFee"),
    from === to || isTronAccountActivated(networkMode, to),
  ]);
  // Compares with undefined, so a price of 0 is accepted while a missing one stops the
  // calculation.
  if (!transaction.raw_data_hex || perByte?.value === undefined || perMemo?.value === undefined) {
    throw new ThorchainDepositError("gas_unavailable");
  }
  // The memo's charge is a flat addition to the bandwidth fee: 300 sun for bandwidth and a memo
  // fee of 1,000 make 1,300.
  const bytes = estimateRequiredBandwidth(transaction);
  return bandwidthFeeSun(bytes, resources, perByte.value, !isActive) + BigInt(perMemo.value);
}

/**
 * The node doesn't build transfers to the sender's own address, so a quote needs another recipient. No one has the key
 * to this address.
 */
const dummyRecipient = (sender: string) =>
  tronAddressOf(
    `0x${bytesToHex(keccak_256(utf8ToBytes(`kelv-thorchain-tron-fee-${sender}`)).slice(-20))}`,
  );

/** In sun. */
export async function quoteThorchainTronFee(
  networkMode: NetworkMode,
  from: string,
): Promise<bigint> {
  // "=" takes one byte in UTF-8, so 256 characters fill the limit exactly.
  const memo = "=".repeat(MAX_MEMO_BYTES);
  // The dummy recipient is there to get a transaction built and measured. The fee is then computed
  // with `from` as the recipient, so activating the dummy account isn't charged.
  const sample = { from, to: dummyRecipient(from), value: 1n, memo };
  return createTrxTransaction(networkMode, sample)
    .then((transaction) => feeOf(networkMode, transaction, { from, to: from }))
    .catch(rethrowAs("gas_unavailable"));
}

export const tronDeposit: DepositAdapter = {
  rules: {
    foreignFamilies: ["evm", "bsc", "utxo", "bitcoin", "solana"],
    addressOf,
    parse: createTransferParser({ addressOf, chain: "tron" }),
    maxMemoBytes: MAX_MEMO_BYTES,
  },
  async sign({ networkMode, wallet, deposit }) {
    const { address: from, privateKey } = wallet;
    const { to, amount } = deposit;
    // Above `Number.MAX_SAFE_INTEGER`, a JavaScript number can no longer hold every whole amount
    // exactly.
    assert(amount > 0n && amount <= BigInt(Number.MAX_SAFE_INTEGER));
    // The parsed memo is bytes, but the transaction is built from text.
    const memo = new TextDecoder().decode(deposit.memo);
    // Left as a promise so that the fee is worked out from the very transaction that gets signed.
    // The node builds it once, and the balance is read in the meantime.
    const built = createTrxTransaction(networkMode, { from, to, value: amount, memo });
    const [unsigned, fee, { balance }] = await Promise.all([
      built,
      built.then((transaction) => feeOf(networkMode, transaction, { from, to })),
      getTrxBalance(networkMode, from),
    ]).catch(rethrowAs("gas_unavailable"));
    // The balance has to cover both: sending 100 sun at a fee of 5 takes at least 105.
    if (balance < amount + fee) throw new ThorchainDepositError("insufficient_funds");
    const signed = await signTronTransaction(networkMode, unsigned, privateKey).catch(
      rethrowAs("invalid_deposit"),
    );
    const { txID: id, raw_data: raw } = signed;
    assert(id);
    // The whole signed transaction is kept as JSON, not just its raw bytes. The expiration is
    // taken from the signed data itself.
    return { id, bytes: JSON.stringify(signed), fee: String(fee), expiration: raw.expiration };
  },
  quote: async ({ networkMode, address }) => ({
    ok: true,
    fee: await quoteThorchainTronFee(networkMode, address),
  }),
};
