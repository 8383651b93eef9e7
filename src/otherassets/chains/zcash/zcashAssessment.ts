import { zcashAddressIssue, zcashNetFor } from "@/base/addresses/zcashAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { CoinSelectionResult, UtxoSummary } from "../coinSelection";
import { getZcashUtxos } from "./zcashApi";
import { computeZcashMax, selectZcashCoins, summarizeZcashUtxos } from "./zcashCoins";

/** What a transfer would spend and cost right now. "max" sends as much as possible, and works without a recipient. */
export async function assessZcashTransfer(
  networkMode: NetworkMode,
  { from, to, amount }: { from: string; to?: string; amount: bigint | "max" },
): Promise<{ summary: UtxoSummary; result: CoinSelectionResult }> {
  if (amount !== "max" && !to) throw new Error("Missing Zcash recipient address");
  if (to && zcashAddressIssue(to, zcashNetFor(networkMode))) {
    throw new Error("Invalid Zcash recipient address");
  }
  const utxos = await getZcashUtxos(networkMode, from);
  const result =
    amount === "max" ? computeZcashMax({ utxos }) : selectZcashCoins({ utxos, amount });
  return { summary: summarizeZcashUtxos(utxos), result };
}
