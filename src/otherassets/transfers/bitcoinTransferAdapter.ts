import {
  BITCOIN_DECIMALS,
  bitcoinNetFor,
  type BitcoinScriptType,
  isBitcoinAddressForNet,
} from "@/base/addresses/bitcoinAddress";
import { wait } from "@/base/async/wait";
import { fromBaseUnits } from "../assets/units";
import { assessBitcoinTransfer } from "../chains/bitcoin/bitcoinAssessment";
import { BITCOIN_TRANSFER_FAILURE_KEY } from "../chains/bitcoin/bitcoinFailureKeys";
import {
  bitcoinDustLimit,
  bitcoinTransferFee,
  hasBitcoinFeeRisen,
} from "../chains/bitcoin/bitcoinFees";
import { buildAndSignBitcoinTransfer } from "../chains/bitcoin/bitcoinTransaction";
import type { CoinSelectionResult } from "../chains/coinSelection";
import { utxoMaximum } from "./utxoMaximum";
import {
  FeeIncreasedError,
  type TransferAdapter,
  type PlannedTransfer,
  STAGE_RENDER_MS,
  type TransferFee,
  TransferBlockedError,
} from "./plannedTransfer";

const btc = (satoshis: bigint) => fromBaseUnits(satoshis, BITCOIN_DECIMALS);

function assertNativeCoin({ asset }: PlannedTransfer) {
  if (asset.standard !== "") throw new Error("Only direct native BTC transfers are supported");
}

const problemOf = (
  { reason }: Extract<CoinSelectionResult, { ok: false }>,
  recipientType: BitcoinScriptType,
) => ({
  key: BITCOIN_TRANSFER_FAILURE_KEY[reason],
  values: { asset: "BTC", amount: btc(bitcoinDustLimit(recipientType)) },
  isFeeTooHigh: reason === "feeRateTooHigh",
});

async function readFee(transfer: PlannedTransfer): Promise<TransferFee> {
  assertNativeCoin(transfer);
  const { feeRate, recipientType, result } = await assessBitcoinTransfer(
    transfer.networkMode,
    transfer,
  );
  const fee = result.ok ? result.fee : bitcoinTransferFee(1, [recipientType, "p2wpkh"], feeRate);
  const problem = result.ok ? undefined : problemOf(result, recipientType);
  return { fee, reservedFee: fee, feeRate, problem };
}

export const bitcoinTransferAdapter: TransferAdapter = {
  readFee,
  assess: readFee,
  async readMaximum({ networkMode, from, to }) {
    const { recipientType, summary, result } = await assessBitcoinTransfer(networkMode, {
      from,
      to: isBitcoinAddressForNet(to, bitcoinNetFor(networkMode)) ? to : undefined,
      amount: "max",
    });
    if (!result.ok) throw new TransferBlockedError(problemOf(result, recipientType));
    return utxoMaximum(summary, result, (pending) => ({
      key: "otherAssets:send.bitcoinMaxExcludesUnconfirmed",
      values: { amount: btc(pending) },
    }));
  },
  async sign(transfer, { privateKey, terms, shown, onFee }) {
    assertNativeCoin(transfer);
    const { networkMode, from, to, amount } = transfer;
    const order = { from, to, amount, firstInputs: terms.firstInputs };
    const { feeRate, recipientType, result } = await assessBitcoinTransfer(networkMode, order);
    if (!result.ok) throw new TransferBlockedError(problemOf(result, recipientType));
    const { fee } = result;
    onFee({ fee, reservedFee: fee, feeRate });
    if (hasBitcoinFeeRisen(shown.fee, fee)) throw new FeeIncreasedError();
    await wait(STAGE_RENDER_MS);
    const net = bitcoinNetFor(networkMode);
    const signed = buildAndSignBitcoinTransfer({ net, from, to, selection: result }, privateKey);
    return { id: signed.txid, bytes: signed.hex, fee: String(fee), outpoints: signed.outpoints };
  },
};
