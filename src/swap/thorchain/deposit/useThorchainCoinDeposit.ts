import { useSyncExternalStore } from "react";
import { entryOf } from "@/base/collections/entriesByName";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { getThorchainCoinMeta } from "../relay/thorchainCoins";
import type { ThorchainOrder } from "../relay/thorchainOrder";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { canExecuteThorchainCoinDeposit, depositOfOrder } from "./depositRecords";
import type { CoinDepositResult } from "./payCoinDeposit";
import {
  isDepositRunning,
  reportDeposit,
  setDepositFailure,
  setDepositRun,
  UNKNOWN_OUTCOME,
  useThorchainDepositRunStore,
} from "./reportDeposit";
import { useThorchainDepositStore } from "./useThorchainDepositStore";

const { persist } = useThorchainDepositStore;

/** Makes or resumes the coin deposit of a buy. Each order has at most one run at a time, across all screens. */
export function useThorchainCoinDeposit(order: ThorchainOrder | undefined) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const { signer, walletOn } = useThorchainSigner();
  const hydrated = useSyncExternalStore(persist.onStatus, persist.hasLoaded);
  const record = useThorchainDepositStore(({ deposits }) => entryOf(deposits, order?.id));
  const run = useThorchainDepositRunStore(({ running }) => entryOf(running, order?.id));
  const failure = useThorchainDepositRunStore(({ failures }) => entryOf(failures, order?.id));
  const canDeposit = order !== undefined && canExecuteThorchainCoinDeposit(order, record);

  /** Resolves to undefined if nothing was started. `shownFee` is the network fee that the user confirmed. */
  const execute = async (shownFee?: bigint): Promise<CoinDepositResult | undefined> => {
    if (!order || !signer || !canDeposit || isDepositRunning(order.id)) return undefined;
    const { id: orderId } = order;
    const wallet = walletOn(getThorchainCoinMeta(order.coin_chain)?.walletNetwork);
    const accountAddress = account?.shortAddress ?? "";
    setDepositRun(orderId, "deposit");
    setDepositFailure(orderId, undefined);
    const module = await import("./payCoinDeposit").catch(() => undefined);
    const result: CoinDepositResult = module
      ? await module.payCoinDeposit({
          networkMode,
          accountAddress,
          order,
          signer,
          wallet,
          shownFee,
        })
      : { failure: { key: depositOfOrder(orderId) ? UNKNOWN_OUTCOME : "common:networkUnstable" } };
    if ("failure" in result) setDepositFailure(orderId, result.failure);
    setDepositRun(orderId, undefined);
    if ("txHash" in result) {
      void reportDeposit({ networkMode, signer, orderId, txHash: result.txHash });
    }
    return result;
  };

  return {
    execute,
    canDeposit,
    isPending: run === "deposit",
    /** A deposit that the relay knows about can't have failed. */
    failure: record?.submitted ? undefined : failure,
    hydrated,
    record,
  };
}
