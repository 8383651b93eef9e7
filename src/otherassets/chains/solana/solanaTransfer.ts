// Whether a SOL transfer is possible, and what it costs.
import { solanaDefaultFeeLamports } from "@/base/addresses/solanaAddress";
import { count, record } from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import { buildSolanaTransferMessage, serializeSolanaMessage } from "./solanaMessage";
import {
  CONFIRMED,
  getSolanaLatestBlockhash,
  getSolanaNativeBalance,
  getSolanaRentExemptMinimum,
} from "./solanaReads";
import { solanaRpc } from "./solanaRpc";
import { checkSolanaTransfer, type SolanaTransferCheck } from "./solanaTransferCheck";

const feeSchema = record({ value: count });

type Route = { from: string; to: string; memo?: Uint8Array };

export type SolanaTransferAssessment = {
  fee: bigint;
  rentExemptMinimum: bigint;
  senderBalance: bigint;
  check: SolanaTransferCheck;
};

/** Never rejects. If the node can't say, the fee is computed from the chain's rules. */
export async function getSolanaTransferFee(
  networkMode: NetworkMode,
  { from, to, memo }: Route,
): Promise<bigint> {
  try {
    const { blockhash: recentBlockhash } = await getSolanaLatestBlockhash(networkMode);
    const message = buildSolanaTransferMessage({ from, to, lamports: 1n, recentBlockhash, memo });
    const params = [serializeSolanaMessage(message), CONFIRMED];
    const fee = feeSchema(await solanaRpc(networkMode, "getFeeForMessage", params));
    if (fee) return BigInt(fee.value);
  } catch (error) {
    console.warn("Solana fee estimate unavailable, using the base fee:", error);
  }
  return solanaDefaultFeeLamports(!!memo?.length);
}

/** Rejects only if the sender's balance can't be read. */
export async function assessSolanaTransfer(
  networkMode: NetworkMode,
  { from, to, amount, memo }: Route & { amount: bigint },
): Promise<SolanaTransferAssessment> {
  const isSelfTransfer = from === to;
  const balanceOf = async (address: string) =>
    (await getSolanaNativeBalance(networkMode, address)).balance;
  const [fee, rentExemptMinimum, senderBalance, recipientBalance] = await Promise.all([
    getSolanaTransferFee(networkMode, { from, to, memo }),
    getSolanaRentExemptMinimum(networkMode),
    balanceOf(from),
    isSelfTransfer ? undefined : balanceOf(to).catch(() => undefined),
  ]);
  const balances = { senderBalance, recipientBalance, isSelfTransfer };
  const check = checkSolanaTransfer({ ...balances, amount, fee, rentExemptMinimum });
  return { fee, rentExemptMinimum, senderBalance, check };
}

export const getSolanaMaxTransferAmount = (balance: bigint, fee: bigint): bigint =>
  balance > fee ? balance - fee : 0n;
