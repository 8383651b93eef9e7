// What this device knows of an order's deposit, whichever way it was paid, also after a restart. Whoever took "nothing
// seen yet" for "not paid" would pay an order twice.
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { findKeptTransfer, loadKeptTransfers } from "@/otherassets/kept/transferRepositories";
import {
  type TransferGaslessJob,
  useTransferGaslessFlowStore,
} from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import { readValidTransfer, transferSubmissionKey } from "@/otherassets/relays/saved/transferKey";
import { swapNvtPaymentKey, type SwapNvtPaymentRecord } from "./tokenPaymentRules";
import { swapDepositKey, useSwapDepositNoteStore } from "./useSwapDepositNoteStore";
import { useSwapNvtPaymentStore } from "./useSwapNvtPaymentStore";

/** Where an order's deposit leaves its traces. */
export type DepositPlace = {
  networkMode: NetworkMode;
  swapId: string;
  /** On the main chain. */
  accountAddress: string;
  /** The account's wallet on the order's chain. */
  network: OtherAssetsNetwork | undefined;
  /** Empty when there is none. */
  wallet: string;
};

export type KnownDeposit =
  /** The stores have not been read yet: nothing may be paid or cancelled. */
  | { state: "reading" }
  | { state: "none" }
  /** It is signed, and may arrive or not. */
  | { state: "open"; method: "transfer" | "token"; txHash: string }
  /** `isSaved`: the signed request is here, and can go on from here. */
  | { state: "open"; method: "relay"; isSaved: boolean }
  | { state: "sent"; method: "transfer" | "token" | "relay"; txHash?: string };

/** By which the chain knows it, or will know it. */
export const txHashOf = (deposit: KnownDeposit): string | undefined =>
  "txHash" in deposit ? deposit.txHash : undefined;

type DepositTraces = {
  transfer?: Pick<KeptTransfer, "id" | "isSent">;
  payment?: Pick<SwapNvtPaymentRecord, "txHash" | "submitted">;
  /** Of a transfer that the relay has paid. */
  note?: { txHash?: string };
  /** The transfer relay's request for it is here. */
  isSaved: boolean;
  /** That relay carries it out, as far as somebody follows it. */
  hasJob: boolean;
};

export function depositOf({
  transfer,
  payment,
  note,
  isSaved,
  hasJob,
}: DepositTraces): KnownDeposit {
  if (transfer?.isSent) return { state: "sent", method: "transfer", txHash: transfer.id };
  if (payment?.txHash && payment.submitted) {
    return { state: "sent", method: "token", txHash: payment.txHash };
  }
  if (note) return { state: "sent", method: "relay", txHash: note.txHash };
  if (transfer) return { state: "open", method: "transfer", txHash: transfer.id };
  if (payment?.txHash) return { state: "open", method: "token", txHash: payment.txHash };
  return isSaved || hasJob ? { state: "open", method: "relay", isSaved } : { state: "none" };
}

/** The kept transfer of an order bears its id as key. */
export const transferRefOf = ({ networkMode, network, wallet, swapId }: DepositPlace) => ({
  networkMode,
  network: network ?? "",
  address: wallet,
  key: swapId,
});

export const hasRelayJob = (
  activeByAccount: Record<string, Record<string, TransferGaslessJob>>,
  { networkMode, swapId }: DepositPlace,
): boolean =>
  Object.values(activeByAccount).some((jobs) =>
    Object.values(jobs).some((job) => job.swapId === swapId && job.networkMode === networkMode),
  );

/** One that can't be read counts as none. */
export async function hasSavedRequest(place: DepositPlace): Promise<boolean> {
  const { networkMode, network, wallet, swapId } = place;
  if (!network || !wallet) return false;
  const saved = await readValidTransfer(transferSubmissionKey(networkMode, network, wallet));
  return saved?.swapId === swapId;
}

export const DEPOSIT_STORES = [
  useSwapNvtPaymentStore,
  useSwapDepositNoteStore,
  useTransferGaslessFlowStore,
];

/** What the stores say now; the saved request of the transfer relay has to be asked for. */
export function tracesOf(place: DepositPlace): Omit<DepositTraces, "isSaved" | "hasJob"> {
  const { networkMode, swapId, accountAddress } = place;
  const { address, key, ...where } = transferRefOf(place);
  return {
    transfer: findKeptTransfer({ ...where, address }, key),
    payment: entryOf(
      useSwapNvtPaymentStore.getState().payments,
      swapNvtPaymentKey({ networkMode, accountAddress, swapId }),
    ),
    note: entryOf(useSwapDepositNoteStore.getState().notes, swapDepositKey(networkMode, swapId)),
  };
}

/** Rejects while a store can't be read. */
export async function readKnownDeposit(place: DepositPlace): Promise<KnownDeposit> {
  await loadKeptTransfers();
  await Promise.all(DEPOSIT_STORES.map(({ persist }) => persist.whenLoaded()));
  // The request first: its end is noted before it is removed.
  const isSaved = await hasSavedRequest(place);
  const { activeByAccount } = useTransferGaslessFlowStore.getState();
  return depositOf({ ...tracesOf(place), isSaved, hasJob: hasRelayJob(activeByAccount, place) });
}
