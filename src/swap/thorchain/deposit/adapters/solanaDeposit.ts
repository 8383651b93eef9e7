// SOL is sent to Thorchain's vault as a transfer with a memo.
import { isValidSolanaAddress } from "@/base/addresses/solanaAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { signSolanaTransfer } from "@/otherassets/chains/solana/solanaMessage";
import { getSolanaLatestBlockhash } from "@/otherassets/chains/solana/solanaReads";
import {
  assessSolanaTransfer,
  getSolanaTransferFee,
} from "@/otherassets/chains/solana/solanaTransfer";
import { createTransferParser } from "../checkDeposit";
import { type DepositAdapter, rethrowAs } from "../depositAdapter";
import { rentText, ThorchainDepositError } from "../depositFailure";

/** About as long as a real memo. */
const SAMPLE_MEMO = new TextEncoder().encode("=".repeat(80));

/**
 * Solana addresses are case-sensitive, so just the surrounding spaces are removed. An invalid
 * address gives undefined.
 */
const addressOf = (address: string) =>
  isValidSolanaAddress(address.trim()) ? address.trim() : undefined;

/** In lamports. */
export const quoteThorchainSolanaFee = (networkMode: NetworkMode, from: string): Promise<bigint> =>
  getSolanaTransferFee(networkMode, { from, to: from, memo: SAMPLE_MEMO });

export const solanaDeposit: DepositAdapter = {
  rules: {
    foreignFamilies: ["evm", "bsc", "utxo", "bitcoin", "tron"],
    addressOf,
    parse: createTransferParser({ addressOf, chain: "solana" }),
    maxMemoBytes: 566,
  },
  // Checks the balance and rent before signing. Failed reads become `gas_unavailable`, and
  // failures in signing become `invalid_deposit`.
  async sign({ networkMode, wallet, deposit }) {
    const { address: from, privateKey } = wallet;
    const { to, amount, memo } = deposit;
    const [assessment, latest] = await Promise.all([
      assessSolanaTransfer(networkMode, { from, to, amount, memo }),
      getSolanaLatestBlockhash(networkMode),
    ]).catch(rethrowAs("gas_unavailable"));
    const { check, fee, rentExemptMinimum } = assessment;
    // A plain lack of funds needs no further text. Any other failed check is explained with the
    // rent-exempt minimum, as the amount alone wouldn't show what is wrong.
    if (check === "insufficientBalance") throw new ThorchainDepositError("insufficient_funds");
    if (check !== "ok") {
      throw new ThorchainDepositError("insufficient_funds", rentText(check, rentExemptMinimum));
    }
    // The blockhash limits how long the transaction can be accepted. `lastValidBlockHeight` is
    // returned with the signed bytes, so that the caller can tell when that time is over.
    const { blockhash: recentBlockhash, lastValidBlockHeight } = latest;
    const order = { from, to, lamports: amount, recentBlockhash, memo };
    try {
      // A Solana transaction is identified by its first signature, so the id is known before
      // anything is sent.
      const { signature, serialized } = signSolanaTransfer(order, privateKey);
      return {
        id: signature,
        bytes: serialized,
        fee: String(fee),
        lastValidBlockHeight,
        rentExemptMinimum: String(rentExemptMinimum),
      };
    } catch (error) {
      return rethrowAs("invalid_deposit")(error);
    }
  },
  // The amount isn't used. The fee is that of a transfer from the address to itself with the
  // 80-byte sample memo.
  quote: async ({ networkMode, address }) => ({
    ok: true,
    fee: await quoteThorchainSolanaFee(networkMode, address),
  }),
};
