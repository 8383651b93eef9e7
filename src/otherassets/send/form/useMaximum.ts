import { useState } from "react";
import type { OtherAssetsAsset } from "@/base/config/otherAssets";
import { useTranslation } from "@/i18n/useTranslation";
import { fromBaseUnits } from "../../assets/units";
import { chainModuleOf } from "../../chainModules";
import { TransferRefused } from "../../transfers/plannedTransfer";
import { showToast } from "../showToast";
import { useLatestOf } from "./useLatestOf";
import { type TransferDraft, wishKeyOf } from "./useTransferDraft";

const NAMES: Partial<Record<string, string>> = {
  trx: "native TRX",
  btc: "Bitcoin",
  zec: "Zcash",
};

/** The whole balance, for the coins whose fee depends on how much is sent. */
export function useMaximum(draft: TransferDraft, onStart: () => void) {
  const { t } = useTranslation();
  const wish = wishKeyOf(draft);
  const latestOf = useLatestOf(wish, draft);
  const [running, setRunning] = useState<string>();
  const [emptyAt, setEmptyAt] = useState<string>();
  // An answer for what the user no longer wants is not waited for.
  const isRunning = running === wish;
  const { networkMode, asset, sender: from, recipient, decimals } = draft;
  const name = asset && NAMES[asset.id];

  /** What there is to do once the chain has answered, unless the balance has changed by then. */
  const ask = async (coin: OtherAssetsAsset, balance: bigint): Promise<() => void> => {
    try {
      const { readMaximum } = await chainModuleOf(coin.network).transfers();
      const plan = { networkMode, asset: coin, from, to: recipient ?? "", amount: balance };
      const { amount, notes } = await readMaximum!(plan, balance);
      return () => {
        if (amount <= 0n) {
          setEmptyAt(wish + balance);
          return;
        }
        setEmptyAt(undefined);
        draft.change({ amount: fromBaseUnits(amount, decimals) });
        if (notes.length > 0) {
          showToast("warning", notes.map((note) => t(note.key, note.values)).join(" "));
        }
      };
    } catch (error) {
      return () => {
        if (error instanceof TransferRefused) {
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
    setRunning(wish);
    onStart();
    let latest: TransferDraft | undefined = draft;
    let balance: bigint;
    let end: () => void;
    do {
      balance = latest.balance;
      end = await ask(asset, balance);
      latest = latestOf(wish);
    } while (latest && latest.balance !== balance);
    if (latest) end();
    setRunning((at) => (at === wish ? undefined : at));
  };
  return {
    fill: name ? fill : undefined,
    isRunning,
    isEmpty: emptyAt === wish + draft.balance,
  };
}
