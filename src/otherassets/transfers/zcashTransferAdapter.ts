import { ZCASH_DECIMALS, ZCASH_DUST_ZATS, zcashNetFor } from "@/base/addresses/zcashAddress";
import { wait } from "@/base/async/wait";
import type { KeyedText } from "@/i18n/keys";
import { fromBaseUnits } from "../assets/units";
import type { CoinSelectionResult } from "../chains/coinSelection";
import { getZcashChainState } from "../chains/zcash/zcashApi";
import { assessZcashTransfer } from "../chains/zcash/zcashAssessment";
import { zcashZip317FeeZats } from "../chains/zcash/zcashCoins";
import { ZCASH_TRANSFER_FAILURE_KEY } from "../chains/zcash/zcashFailureKeys";
import { buildAndSignZcashTransfer } from "../chains/zcash/zcashTransaction";
import { utxoMaximum } from "./utxoMaximum";
import {
  FeeIncreasedError,
  type TransferAdapter,
  type PlannedTransfer,
  STAGE_RENDER_MS,
  type TransferFee,
  TransferBlockedError,
} from "./plannedTransfer";

const zec = (zatoshis: bigint) => fromBaseUnits(zatoshis, ZCASH_DECIMALS);

function assertNativeCoin({ asset }: PlannedTransfer) {
  if (asset.standard !== "") throw new Error("Only native ZEC transfers are supported");
}

function problemOf({ reason }: Extract<CoinSelectionResult, { ok: false }>): KeyedText {
  if (reason === "feeRateTooHigh") throw new Error("Zcash has a fixed fee rate");
  const values = { asset: "ZEC", amount: zec(ZCASH_DUST_ZATS) };
  return { key: ZCASH_TRANSFER_FAILURE_KEY[reason], values };
}

async function readFee(transfer: PlannedTransfer): Promise<TransferFee> {
  assertNativeCoin(transfer);
  const { result } = await assessZcashTransfer(transfer.networkMode, transfer);
  const fee = result.ok ? result.fee : zcashZip317FeeZats(1, 2);
  return { fee, reservedFee: fee, problem: result.ok ? undefined : problemOf(result) };
}

export const zcashTransferAdapter: TransferAdapter = {
  readFee,
  assess: readFee,
  async readMaximum({ networkMode, from }) {
    const order = { from, amount: "max" } as const;
    const { summary, result } = await assessZcashTransfer(networkMode, order);
    if (!result.ok) throw new TransferBlockedError(problemOf(result));
    return utxoMaximum(summary, result, (pending) => ({
      key: "otherAssets:send.zcashMaxExcludesUnconfirmed",
      values: { amount: zec(pending) },
    }));
  },
  async sign(transfer, { privateKey, shown, onFee }) {
    assertNativeCoin(transfer);
    const { networkMode, from, to, amount } = transfer;
    const [{ result }, { branchId, tipHeight }] = await Promise.all([
      assessZcashTransfer(networkMode, { from, to, amount }),
      getZcashChainState(networkMode),
    ]);
    if (!result.ok) throw new TransferBlockedError(problemOf(result));
    const { fee } = result;
    onFee({ fee, reservedFee: fee });
    if (fee > shown.fee) throw new FeeIncreasedError();
    await wait(STAGE_RENDER_MS);
    const net = zcashNetFor(networkMode);
    const plan = { net, from, to, selection: result, branchId, tipHeight };
    const signed = buildAndSignZcashTransfer(plan, privateKey);
    const { txid: id, hex: bytes, outpoints, expiryHeight } = signed;
    return { id, bytes, fee: String(fee), outpoints, expiryHeight };
  },
};
