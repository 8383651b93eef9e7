import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import type { VexaBridge } from "../../bridge/useVexaBridgeV2";
import { Problem } from "../components/Problem";
import { TradeText } from "../components/TradeText";

const CAPTIONS: Partial<Record<string, TextKey>> = {
  createOrder: "tradeAndEarn:bridge.v2.steps.creatingOrder",
  computeDeposit: "tradeAndEarn:bridge.v2.steps.computingDeposit",
  transferWKELV: "tradeAndEarn:bridge.v2.steps.transferringWkelv",
};

/** The current step on the bridge's contract, or why the last one failed. */
export function BridgeFlow({ bridge }: { bridge: VexaBridge }) {
  const { t } = useTranslation();
  const { isPending, currentStep = "", error } = bridge;
  const caption = CAPTIONS[currentStep];
  return (
    <>
      {error && <Problem>{error}</Problem>}
      {isPending && (
        <TradeText tone="grey">{t(caption ?? "tradeAndEarn:bridge.v2.steps.confirming")}</TradeText>
      )}
    </>
  );
}
