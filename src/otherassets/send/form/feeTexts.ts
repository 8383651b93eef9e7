// How fees are shown to the user.
import { bn } from "@/base/amounts/decimal";
import type { OtherAssetsAsset, OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { Translate } from "@/i18n/keys";
import { fromBaseUnits } from "../../assets/units";
import type { TransferFee } from "../../transfers/plannedTransfer";

const GWEI = 9;

const FEE_NOTES: Partial<
  Record<OtherAssetsNetwork, (fee: TransferFee, t: Translate) => string | undefined>
> = {
  zcash: (_, t) => t("otherAssets:send.zcashFeeNote"),
  bitcoin: ({ feeRate: rate = 0 }, t) => t("otherAssets:send.bitcoinFeeRate", { rate }),
};

const gwei = ({ fee }: TransferFee) => `${bn(fee).shiftedBy(-GWEI).integerValue(1).toFixed()} Gwei`;

/** The fee in the network's coin, and below it a note such as the fee in gwei or the fee rate. */
export function feeText(
  t: Translate,
  fee: TransferFee,
  native: OtherAssetsAsset,
  asset: OtherAssetsAsset,
): string {
  const coins = (units: bigint | undefined) => fromBaseUnits(units ?? 0n, native.decimals);
  if (asset.standard === "trc20") {
    return t("otherAssets:send.feeNoticeTron", {
      totalFee: coins(fee.fee),
      energyFee: coins(fee.energyFee),
      bandwidthFee: coins(fee.bandwidthFee),
    });
  }
  const note = fee.gas ? gwei(fee) : FEE_NOTES[native.network]?.(fee, t);
  return [`${coins(fee.fee)} ${native.symbol}`, note].filter(Boolean).join("\n");
}

/** Lists the parts of a fee that includes approving the token for a relay. */
export function feeBreakdown(
  t: Translate,
  { fee, approvalFee = 0n }: TransferFee,
  native: OtherAssetsAsset,
  token: string,
): string {
  const coins = (units: bigint) => fromBaseUnits(units, native.decimals);
  const network = native.symbol;
  return [
    t("otherAssets:send.gaslessFeeIncluded", { token, nativeAsset: network }),
    t("otherAssets:send.approvalFee", { approvalFee: coins(approvalFee), network }),
    t("otherAssets:send.networkFee", { networkFee: coins(fee - approvalFee), network }),
  ].join("\n\n");
}
