import { MaintenanceModal } from "@/ui/maintenance/MaintenanceModal";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useCurrentRouteName } from "../navigation/useCurrentRouteName";
import { AnnouncementModal } from "./announcements/AnnouncementModal";
import { useAnnouncementPopup } from "./announcements/useAnnouncementPopup";

/** The routes on which the maintenance notice can show. If it's requested elsewhere, it waits for one of them. */
const SWAP_ROUTE_NAMES: ReadonlySet<string> = new Set(["trade", "otherAssetsSwap"]);

/** Shows one notice at a time: announcements wait for the maintenance notice. */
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
