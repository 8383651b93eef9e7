import { useState } from "react";
import type { OtherAssetsAsset } from "@/base/config/otherAssets";
import { useTranslation } from "@/i18n/useTranslation";
import { fromBaseUnits } from "../../assets/units";
import { chainModuleOf } from "../../chainModules";
import { TransferBlockedError } from "../../transfers/plannedTransfer";
import { showToast } from "../showToast";
import { useLatestForKey } from "./useLatestForKey";
import { type TransferDraft, draftKeyOf } from "./useTransferDraft";

const NAMES: Partial<Record<string, string>> = {
  trx: "native TRX",
  btc: "Bitcoin",
  zec: "Zcash",
};

/** Fills in the largest amount that can be sent, for coins whose fee depends on the amount. */
export function useMaximum(draft: TransferDraft, onStart: () => void) {
  const { t } = useTranslation();
  const draftKey = draftKeyOf(draft);
  const latestOf = useLatestForKey(draftKey, draft);
  const [running, setRunning] = useState<string>();
  const [emptyKey, setEmptyKey] = useState<string>();
  // Only a calculation for the current input counts as running.
  const isRunning = running === draftKey;
  const { networkMode, asset, sender: from, recipient, decimals } = draft;
  const name = asset && NAMES[asset.id];

  /**
   * Returns a function that applies the result, so that it can be dropped if the balance has changed in the meantime.
   */
  const computeMaximum = async (coin: OtherAssetsAsset, balance: bigint): Promise<() => void> => {
    try {
      const { readMaximum } = await chainModuleOf(coin.network).transfers();
      const plan = { networkMode, asset: coin, from, to: recipient ?? "", amount: balance };
      const { amount, notes } = await readMaximum!(plan, balance);
      return () => {
        if (amount <= 0n) {
          setEmptyKey(draftKey + balance);
          return;
        }
        setEmptyKey(undefined);
        draft.change({ amount: fromBaseUnits(amount, decimals) });
        if (notes.length > 0) {
          showToast("warning", notes.map((note) => t(note.key, note.values)).join(" "));
        }
      };
    } catch (error) {
      return () => {
        if (error instanceof TransferBlockedError) {
          showToast("error", t(error.text.key, error.text.values));
          return;
        }
        console.error(`Failed to calculate the ${name} maximum:`, error);
        showToast("error", t("common:networkError"));
      };
    }
  };

  const fill = async () => {
    if (!asset || !from || isRunning) return;
    if (asset.id === "trx" && draft.problems.address) {
      draft.change({ address: draft.values.address });
      return;
    }
    setRunning(draftKey);
    onStart();
    let latest: TransferDraft | undefined = draft;
    let balance: bigint;
    let apply: () => void;
    do {
      balance = latest.balance;
      apply = await computeMaximum(asset, balance);
      latest = latestOf(draftKey);
    } while (latest && latest.balance !== balance);
    if (latest) apply();
    setRunning((current) => (current === draftKey ? undefined : current));
  };
  return {
    fill: name ? fill : undefined,
    isRunning,
    isEmpty: emptyKey === draftKey + draft.balance,
  };
}
