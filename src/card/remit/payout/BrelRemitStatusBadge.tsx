import { StyleSheet } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { StatusBadge } from "@/ui/text/StatusBadge";
import { useStateColors } from "@/ui/text/stateColors";
import { isRemitStatus, REMIT_STATUS_KEY, REMIT_STATUS_TONE } from "./payoutStatus";

/** Shows an unknown status as the service sent it. */
export function BrelRemitStatusBadge({ status = "" }: { status?: string }) {
  const { t } = useTranslation();
  const { success, warning, error } = useStateColors();
  const isKnown = isRemitStatus(status);
  const colors = { success, failed: error, pending: warning };
  const color = colors[isKnown ? REMIT_STATUS_TONE[status] : "pending"];
  return (
    <StatusBadge
      isSmall
      numberOfLines={1}
      color={color}
      style={[styles.frame, { borderColor: color }]}
    >
      {isKnown ? t(REMIT_STATUS_KEY[status]) : status}
    </StatusBadge>
  );
}

const styles = StyleSheet.create({
  frame: { alignSelf: "flex-start", paddingVertical: 1, borderWidth: 1 },
});
