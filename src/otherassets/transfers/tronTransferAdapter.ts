import { isTronAddress } from "@/base/addresses/tronAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { bandwidthFeeSun, energyFeeSun, estimateRequiredBandwidth } from "../chains/tron/tronFees";
import {
  getTronAccountResource,
  getTronChainParameter,
  isTronAccountActivated,
  type TronAccountResource,
} from "../chains/tron/tronReads";
import {
  createTrc20Transaction,
  getTrc20EstimateEnergy,
  signTronTransaction,
} from "../chains/tron/tronTransfers";
import { createCheckedTrxTransaction } from "../queries/tronQueries";
import { calculateMaxAmountAfterFee } from "./maxAfterFee";
import type { TransferAdapter, PlannedTransfer, TransferFee } from "./plannedTransfer";

/** In sun. Used with `assumesPrices` if the chain doesn't report a price. */
const USUAL_ENERGY_PRICE = 420;

async function priceOf(
  { networkMode, assumesPrices }: PlannedTransfer,
  name: "getEnergyFee" | "getTransactionFee",
): Promise<number> {
  const price = (await getTronChainParameter(networkMode, name))?.value;
  if (price !== undefined) return price;
  const isEnergy = name === "getEnergyFee";
  if (!assumesPrices) {
    throw new Error(`TRX ${isEnergy ? "energy" : "bandwidth"} price is unavailable`);
  }
  return isEnergy ? USUAL_ENERGY_PRICE : 0;
}

async function resourcesOf(
  networkMode: NetworkMode,
  address: string,
): Promise<TronAccountResource> {
  try {
    return await getTronAccountResource(networkMode, address);
  } catch (error) {
    throw new Error("TRX account resources are unavailable", { cause: error });
  }
}

/** How much a transfer of TRX burns, in sun. */
async function coinFee(transfer: PlannedTransfer, resources: TronAccountResource): Promise<bigint> {
  const { networkMode, from, to, amount } = transfer;
  if (!isTronAddress(to) || !from || amount <= 0n) {
    throw new Error("Native TRX fee estimation requires a valid transfer");
  }
  const unsigned = await createCheckedTrxTransaction(networkMode, { from, to, value: amount });
  const bytes = estimateRequiredBandwidth(unsigned);
  if (!(await isTronAccountActivated(networkMode, to))) {
    return bandwidthFeeSun(bytes, resources, 0, true);
  }
  return bandwidthFeeSun(bytes, resources, await priceOf(transfer, "getTransactionFee"));
}

/** An unsigned token transfer, and the energy that it needs. */
async function buildTokenTransfer(transfer: PlannedTransfer) {
  const { networkMode, contract, from, to, amount: value } = transfer;
  if (!contract) throw new Error("TRC20 fee inputs are unavailable");
  const payment = { from, to, value, contractAddress: contract };
  const energy = await getTrc20EstimateEnergy(networkMode, payment);
  const energyPrice = await priceOf(transfer, "getEnergyFee");
  // 20% extra, since other transactions may make the transfer more expensive before it's mined.
  const feeLimit = Math.ceil(energy * energyPrice * 1.2);
  const unsigned = await createTrc20Transaction(networkMode, { ...payment, feeLimit });
  return { unsigned, energy, energyPrice };
}

async function readFee(transfer: PlannedTransfer): Promise<TransferFee> {
  const { networkMode, asset, from } = transfer;
  const resources = transfer.resources ?? (await resourcesOf(networkMode, from));
  if (asset.standard === "") {
    const fee = await coinFee(transfer, resources);
    return { fee, reservedFee: fee };
  }
  const { unsigned, energy, energyPrice } = await buildTokenTransfer(transfer);
  const bytes = estimateRequiredBandwidth(unsigned);
  const bytePrice = await priceOf(transfer, "getTransactionFee");
  const bandwidthFee = bandwidthFeeSun(bytes, resources, bytePrice);
  const energyFee = energyFeeSun(energy, resources, energyPrice);
  const fee = bandwidthFee + energyFee;
  return { fee, reservedFee: fee, bandwidthFee, energyFee };
}

export const tronTransferAdapter: TransferAdapter = {
  readFee,
  assess: (transfer) => readFee({ ...transfer, resources: undefined }),
  async readMaximum(transfer, balance) {
    const resources = await resourcesOf(transfer.networkMode, transfer.from);
    const feeOf = (amount: bigint) => coinFee({ ...transfer, amount }, resources);
    const { amount } = await calculateMaxAmountAfterFee(balance, feeOf);
    return { amount, notes: [] };
  },
  async sign(transfer, { privateKey, shown, onFee }) {
    const { networkMode, asset, from, to, amount } = transfer;
    const unsigned =
      asset.standard === ""
        ? await createCheckedTrxTransaction(networkMode, { from, to, value: amount })
        : (await buildTokenTransfer({ ...transfer, assumesPrices: true })).unsigned;
    onFee(shown);
    const signed = await signTronTransaction(networkMode, unsigned, privateKey);
    return {
      id: signed.txID,
      bytes: JSON.stringify(signed),
      fee: String(shown.fee),
      expiration: signed.raw_data.expiration,
    };
  },
};
