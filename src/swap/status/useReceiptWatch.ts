import { useEffect, useState } from "react";
import { removeKeptTransfer } from "@/otherassets/kept/runTransfer";
import {
  transferRefOf,
  txHashOf,
  type DepositPlace,
  type KnownDeposit,
} from "../payment/knownDeposit";
import type { SwapOrder } from "../relay/order";
import { checkReceipt, type ReceiptFinding } from "./checkReceipt";

/** If a node is down, requests to it fail immediately. Without this delay, the checks would run nonstop. */
const CHECK_RETRY_DELAY_MS = 10_000;

async function waitForReceipt({ networkMode, network }: DepositPlace, txHash: string) {
  if (network === "tron") {
    const { waitForTronReceiptStatus } = await import("@/otherassets/chains/tron/tronOutcome");
    return waitForTronReceiptStatus(networkMode, txHash);
  }
  if (!network) return "timeout";
  const { waitForEvmReceiptStatus } = await import("@/otherassets/chains/evm/evmOutcome");
  return waitForEvmReceiptStatus(networkMode, network, txHash);
}

/** Until the relay has seen a buy's deposit, watches the chain in case the deposit fails. */
export function useReceiptWatch(
  order: SwapOrder | undefined,
  place: DepositPlace,
  deposit: KnownDeposit,
  txHash: string | undefined,
) {
  const [finding, setFinding] = useState<ReceiptFinding>();
  const isAwaited =
    order?.direction === "buy_nvt" && order.status === "pending" && !order.source_tx_hash;
  const known = txHashOf(deposit);
  const isOutdated = known !== undefined && known !== finding?.txHash;
  const current = isAwaited && !isOutdated ? finding?.state : undefined;
  const isWatched = isAwaited && txHash !== undefined && current !== "failed";

  useEffect(() => {
    if (!isWatched) return undefined;
    let isCurrent = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const watch = async () => {
      // Rejects only if the chain's code can't be loaded. The next check tries that again.
      const receiptStatus = await waitForReceipt(place, txHash).catch(() => "timeout" as const);
      if (!isCurrent || receiptStatus === "success") return;
      const found = await checkReceipt(place, txHash, receiptStatus === "reverted").catch(
        () => undefined,
      );
      if (!isCurrent) return;
      setFinding(found);
      if (found?.state === "failed") await removeKeptTransfer(transferRefOf(place), found.txHash);
      else timer = setTimeout(() => void watch(), CHECK_RETRY_DELAY_MS);
    };
    void watch();
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [isWatched, place, txHash]);

  return {
    finding: current,
    /** Call this if sending the same deposit again has failed. */
    setFailed: (hash: string) => setFinding({ state: "failed", txHash: hash }),
    clear: () => setFinding(undefined),
  };
}
