import { MaintenanceModal } from "@/ui/maintenance/MaintenanceModal";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useCurrentRouteName } from "../navigation/useCurrentRouteName";
import { AnnouncementModal } from "./announcements/AnnouncementModal";
import { useAnnouncementPopup } from "./announcements/useAnnouncementPopup";

/** The routes on which a notice of maintenance shows; one that was asked for elsewhere waits. */
const SWAP_ROUTE_NAMES: ReadonlySet<string> = new Set(["trade", "otherAssetsSwap"]);

/** One at a time: an announcement waits for the notice of maintenance. */
export function StackNotices() {
  const announcement = useAnnouncementPopup();
  const { maintenancePrompt, dismissMaintenancePrompt } = useModalStore();
  const isMaintenanceShown = SWAP_ROUTE_NAMES.has(useCurrentRouteName() ?? "") && maintenancePrompt;
  return (
    <>
      <MaintenanceModal visible={isMaintenanceShown} onConfirm={dismissMaintenancePrompt} />
      <AnnouncementModal
        visible={announcement.visible && !isMaintenanceShown}
        announcement={announcement.announcement}
        onClose={announcement.close}
      />
    </>
  );
}
