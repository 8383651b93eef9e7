import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { StatusBadge } from "@/ui/text/StatusBadge";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { isRemitStatus, REMIT_STATUS_KEY, REMIT_STATUS_TONE } from "./payoutStatus";

/** A status that the app doesn't know shows as the service writes it. */
export function BrelRemitStatusBadge({ status = "" }: { status?: string }) {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const red = useErrorColor();
  const isKnown = isRemitStatus(status);
  const colors = {
    success: colorMode === "dark" ? colorScheme.bonusText : "#3F6E0D",
    failed: red,
    pending: colorScheme.unconfirmStatus,
  };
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
