import { useMemo } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import type { SendStage } from "@/ui/loading/SendStageProgress";

/** The three stages of every payment on the main chain, indexed by `currentStep`. */
export function useSendStages(): readonly SendStage[] {
  const { t } = useTranslation("wallet");
  return useMemo(
    () => [
      { key: "make", label: t("sendProgress.preparing"), title: t("sendProgress.preparingTitle") },
      { key: "sign", label: t("sendProgress.signing"), title: t("sendProgress.signingTitle") },
      {
        key: "send",
        label: t("sendProgress.submitting"),
        title: t("sendProgress.submittingTitle"),
      },
    ],
    [t],
  );
}
