import { SOLANA_DECIMALS } from "@/base/addresses/solanaAddress";
import type { KeyedText } from "@/i18n/keys";
import { getSolanaLatestBlockhash } from "../chains/solana/solanaReads";
import { signSolanaTransfer } from "../chains/solana/solanaMessage";
import {
  assessSolanaTransfer,
  getSolanaTransferFee,
  type SolanaTransferAssessment,
} from "../chains/solana/solanaTransfer";
import { fromBaseUnits } from "../assets/units";
import {
  type TransferAdapter,
  type PlannedTransfer,
  type TransferFee,
  TransferBlockedError,
} from "./plannedTransfer";

function assertNativeCoin({ asset }: PlannedTransfer) {
  if (asset.standard !== "") throw new Error("Only native SOL transfers are supported");
}

const PROBLEM_KEYS = {
  insufficientBalance: "otherAssets:send.insufficientTokenBalance",
  senderBelowRent: "otherAssets:send.solanaSenderRentMinimum",
  recipientBelowRent: "otherAssets:send.solanaRecipientRentMinimum",
} as const;

function problemOf({ check, rentExemptMinimum }: SolanaTransferAssessment) {
  if (check === "ok") return undefined;
  const values = { asset: "SOL", amount: fromBaseUnits(rentExemptMinimum, SOLANA_DECIMALS) };
  return { key: PROBLEM_KEYS[check], values } satisfies KeyedText;
}

const feeOf = (fee: bigint, problem?: KeyedText): TransferFee => ({
  fee,
  reservedFee: fee,
  problem,
});

export const solanaTransferAdapter: TransferAdapter = {
  async readFee(transfer) {
    assertNativeCoin(transfer);
    return feeOf(await getSolanaTransferFee(transfer.networkMode, transfer));
  },
  async assess(transfer) {
    assertNativeCoin(transfer);
    const assessment = await assessSolanaTransfer(transfer.networkMode, transfer);
    return feeOf(assessment.fee, problemOf(assessment));
  },
  async sign(transfer, { privateKey, onFee }) {
    assertNativeCoin(transfer);
    const { networkMode, from, to, amount } = transfer;
    const assessment = await assessSolanaTransfer(networkMode, transfer);
    const { fee, rentExemptMinimum, check } = assessment;
    const problem = problemOf(assessment);
    if (problem) {
      throw new TransferBlockedError(
        check === "insufficientBalance" ? { key: "common:amountPlusGasExceedsBalance" } : problem,
      );
    }
    const { blockhash: recentBlockhash, lastValidBlockHeight } =
      await getSolanaLatestBlockhash(networkMode);
    onFee(feeOf(fee));
    const order = { from, to, lamports: amount, recentBlockhash };
    const { signature, serialized } = signSolanaTransfer(order, privateKey);
    return {
      id: signature,
      bytes: serialized,
      fee: String(fee),
      lastValidBlockHeight,
      rentExemptMinimum: String(rentExemptMinimum),
    };
  },
};
