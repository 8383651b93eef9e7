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
  TransferRefused,
} from "./plannedTransfer";

function demandCoin({ asset }: PlannedTransfer) {
  if (asset.standard !== "") throw new Error("Only native SOL transfers are supported");
}

const REFUSALS = {
  insufficientBalance: "otherAssets:send.insufficientTokenBalance",
  senderBelowRent: "otherAssets:send.solanaSenderRentMinimum",
  recipientBelowRent: "otherAssets:send.solanaRecipientRentMinimum",
} as const;

function refusalOf({ check, rentExemptMinimum }: SolanaTransferAssessment) {
  if (check === "ok") return undefined;
  const values = { asset: "SOL", amount: fromBaseUnits(rentExemptMinimum, SOLANA_DECIMALS) };
  return { key: REFUSALS[check], values } satisfies KeyedText;
}

const feeOf = (fee: bigint, refusal?: KeyedText): TransferFee => ({
  fee,
  reservedFee: fee,
  refusal,
});

export const solanaTransferAdapter: TransferAdapter = {
  async readFee(transfer) {
    demandCoin(transfer);
    return feeOf(await getSolanaTransferFee(transfer.networkMode, transfer));
  },
  async assess(transfer) {
    demandCoin(transfer);
    const assessment = await assessSolanaTransfer(transfer.networkMode, transfer);
    return feeOf(assessment.fee, refusalOf(assessment));
  },
  async sign(transfer, { privateKey, onFee }) {
    demandCoin(transfer);
    const { networkMode, from, to, amount } = transfer;
    const assessment = await assessSolanaTransfer(networkMode, transfer);
    const { fee, rentExemptMinimum, check } = assessment;
    const refusal = refusalOf(assessment);
    if (refusal) {
      throw new TransferRefused(
        check === "insufficientBalance" ? { key: "common:amountPlusGasExceedsBalance" } : refusal,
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
