import { useEffect } from "react";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { isSameSender } from "@/otherassets/kept/keptTransfer";
import { loadKeptTransfers, useKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { placeOfTransfer, type VexaTransfer } from "./vexaTransfer";

/** What is kept of this very payment from an earlier try. */
export function useKeptVexaTransfer(transfer: VexaTransfer): KeptTransfer | undefined {
  useEffect(() => void loadKeptTransfers().catch(() => undefined), []);
  const place = placeOfTransfer(transfer);
  return useKeptTransfers().find(
    ({ key, sender }) => key === place.key && isSameSender(sender, place),
  );
}
