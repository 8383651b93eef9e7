import { useEffect } from "react";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { isSameSender } from "@/otherassets/kept/keptTransfer";
import { loadKeptTransfers, useKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { transferRefOf, type VexaTransfer } from "./vexaTransfer";

/** The saved record of an earlier attempt at exactly this payment, if there is one. */
export function useKeptVexaTransfer(transfer: VexaTransfer): KeptTransfer | undefined {
  useEffect(() => void loadKeptTransfers().catch(() => undefined), []);
  const ref = transferRefOf(transfer);
  return useKeptTransfers().find(({ key, sender }) => key === ref.key && isSameSender(sender, ref));
}
