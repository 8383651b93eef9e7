// Tells the relay which transaction paid an order. If that fails, `syncCoinDeposits` does it again.
import { create } from "zustand";
import type { NetworkMode } from "@/base/config/networkModes";
import { withoutEntry, type ByName } from "@/base/collections/entriesByName";
import type { KeyedText } from "@/i18n/keys";
import type { SwapRequestSigner } from "../../relay/requestSigning";
import { reportThorchainCustomerDeposit } from "../relay/thorchainClient";
import {
  knownThorchainErrorKey,
  thorchainErrorCode,
  thorchainResponseStatus,
} from "../relay/thorchainErrors";
import { useThorchainOrderCacheStore } from "../relay/useThorchainOrderCacheStore";
import { noteShownDeposit } from "./depositRecords";
import { useThorchainDepositStore } from "./useThorchainDepositStore";

type Runs = {
  /** By order ID: whether the deposit itself or only its report is in progress, on any screen. */
  running: ByName<"deposit" | "report">;
  /** By order ID: why the last deposit or report failed. */
  failures: ByName<KeyedText>;
};

export const useThorchainDepositRunStore = create<Runs>()(() => ({ running: {}, failures: {} }));

export const isDepositRunning = (orderId: string): boolean =>
  Object.hasOwn(useThorchainDepositRunStore.getState().running, orderId);

export function setDepositRun(orderId: string, run: "deposit" | "report" | undefined): void {
  useThorchainDepositRunStore.setState(({ running }) => ({
    running: run ? { ...running, [orderId]: run } : withoutEntry(running, orderId),
  }));
}

export function setDepositFailure(orderId: string, failure: KeyedText | undefined): void {
  useThorchainDepositRunStore.setState(({ failures }) => ({
    failures: failure ? { ...failures, [orderId]: failure } : withoutEntry(failures, orderId),
  }));
}

const REJECTED_REPORT_RETRY_DELAY_MS = 600_000;

/** By transaction: when the relay last rejected its report with a 4xx error. */
const rejectedAt = new Map<string, number>();

/** False again after a while, since the relay may not have found the deposit on the chain yet. */
export const isReportRejected = (txHash: string): boolean =>
  performance.now() < (rejectedAt.get(txHash) ?? -Infinity) + REJECTED_REPORT_RETRY_DELAY_MS;

export const UNKNOWN_OUTCOME = "otherAssets:swap.nvtGas.errors.unknown";

type Report = {
  networkMode: NetworkMode;
  signer: SwapRequestSigner;
  orderId: string;
  txHash: string;
};

/** Never rejects. */
export async function reportDeposit({
  networkMode,
  signer,
  orderId,
  txHash,
}: Report): Promise<void> {
  setDepositRun(orderId, "report");
  try {
    const order = await reportThorchainCustomerDeposit(networkMode, signer, orderId, txHash);
    useThorchainOrderCacheStore.getState().upsert(networkMode, order);
    noteShownDeposit(order);
    useThorchainDepositStore.getState().markSubmitted(orderId, txHash);
    setDepositFailure(orderId, undefined);
  } catch (error) {
    const [status = 0, code] = [thorchainResponseStatus(error), thorchainErrorCode(error)];
    if (code && status >= 400 && status < 500) rejectedAt.set(txHash, performance.now());
    // The deposit was already sent, so an unknown error must not read like a failed payment.
    setDepositFailure(orderId, { key: knownThorchainErrorKey(code) ?? UNKNOWN_OUTCOME });
  } finally {
    setDepositRun(orderId, undefined);
  }
}
