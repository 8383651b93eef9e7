import { i18n } from "@/i18n/i18n";
import { localNotifications } from "@/platform/localNotifications";
import { powerState } from "@/platform/powerState";

const BACKGROUND_CONSOLIDATION_NOTICE_ID = "tovi-consolidation-background";
const CHANNEL = "tovi-consolidation";

/** Tells users who leave the app that merging continues, if they allow notifications. */
export async function showBackgroundConsolidationNotice(): Promise<void> {
  if (!(await localNotifications.isAllowed())) return;
  const isSaving = await powerState.isSaving();
  await localNotifications.show({
    id: BACKGROUND_CONSOLIDATION_NOTICE_ID,
    body: i18n.t(
      isSaving
        ? "wallet:toviAutoConsolidation.backgroundNoticePowerSaving"
        : "wallet:toviAutoConsolidation.backgroundNotice",
    ),
    data: { type: CHANNEL },
    channel: {
      id: CHANNEL,
      name: i18n.t("wallet:toviAutoConsolidation.backgroundNoticeChannel"),
      isSilent: true,
    },
  });
}

export const dismissBackgroundConsolidationNotice = (): Promise<void> =>
  localNotifications.dismiss(BACKGROUND_CONSOLIDATION_NOTICE_ID);
