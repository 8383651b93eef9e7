// Marks this device's payments as known to the relay if the relay's response shows them. This needs the response
// itself, since the cached order may show what only this device knows.
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { swapNvtPaymentKey } from "../payment/tokenPaymentRules";
import { useSwapNvtPaymentStore } from "../payment/useSwapNvtPaymentStore";
import { noteShownDeposit } from "./deposit/depositRecords";
import type { ThorchainOrder } from "./relay/thorchainOrder";

type OrderResponse = Pick<ThorchainOrder, "id" | "legs" | "user_norvane_address">;

async function noteShownTokenLeg(networkMode: NetworkMode, answer: OrderResponse): Promise<void> {
  const { id: swapId, legs, user_norvane_address: accountAddress = "" } = answer;
  const hash = legs?.nvt?.source_tx_hash;
  const scope = { networkMode, accountAddress, swapId };
  const payment = entryOf(useSwapNvtPaymentStore.getState().payments, swapNvtPaymentKey(scope));
  if (!hash || payment?.txHash !== hash || payment.submitted) return;
  const { tokenPaymentRecorder } = await import("../payment/tokenPayment");
  await tokenPaymentRecorder(scope, {}).settle(hash, "submitted");
}

export function noteThorchainResponse(networkMode: NetworkMode, answer: OrderResponse): void {
  noteShownDeposit(answer);
  noteShownTokenLeg(networkMode, answer).catch((error: unknown) =>
    console.warn("[thorchain] a payment could not be settled yet:", error),
  );
}
