import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { wholeUnits } from "../../assets/units";
import { networkTransfersOf } from "../../transfers/networkTransfers";
import { TransferRefused } from "../../transfers/plannedTransfer";
import { showToast } from "../showToast";
import { useIsCurrent } from "./useIsCurrent";
import { inputsKeyOf, type TransferDraft } from "./useTransferDraft";

const NAMES: Partial<Record<string, string>> = {
  trx: "native TRX",
  btc: "Bitcoin",
  zec: "Zcash",
};

/** The whole balance, for the coins whose fee depends on how much is sent. */
export function useMaximum(draft: TransferDraft, onStart: () => void) {
  const { t } = useTranslation();
  const key = inputsKeyOf(draft);
  const isCurrent = useIsCurrent(key);
  const [running, setRunning] = useState<string>();
  const [emptyAt, setEmptyAt] = useState<string>();
  // An answer for what has changed meanwhile is not wanted.
  const isRunning = running === key;
  const { networkMode, asset, sender: from, values, balance, decimals } = draft;
  const name = asset && NAMES[asset.id];

  const fill = async () => {
    if (!asset || !from || isRunning) return;
    if (asset.id === "trx" && draft.problems.address) {
      draft.change({ address: values.address });
      return;
    }
    setRunning(key);
    onStart();
    try {
      const { readMaximum } = await networkTransfersOf(asset.network);
      const plan = { networkMode, asset, from, to: values.address.trim(), amount: balance };
      const { amount, notes } = await readMaximum!(plan, balance);
      if (!isCurrent(key)) return;
      if (amount <= 0n) {
        setEmptyAt(key);
        return;
      }
      setEmptyAt(undefined);
      draft.change({ amount: wholeUnits(amount, decimals) });
      if (notes.length > 0) {
        showToast("warning", notes.map((note) => t(note.key, note.values)).join(" "));
      }
    } catch (error) {
      if (!isCurrent(key)) return;
      if (error instanceof TransferRefused) {
        showToast("error", t(error.text.key, error.text.values));
        return;
      }
      console.error(`Failed to calculate the ${name} maximum:`, error);
      showToast("error", t("common:networkError"));
    } finally {
      setRunning((at) => (at === key ? undefined : at));
    }
  };
  return { fill: name ? fill : undefined, isRunning, isEmpty: emptyAt === key };
}
