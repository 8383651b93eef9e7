// Shared by the two cloud backup screens.
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { DEFAULT_TOAST_BOTTOM_OFFSET_ANDROID } from "@/base/config/constants";
import { formatDate } from "@/base/dates/formatDate";
import { useColorMode } from "@/base/settings/useColorMode";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { RADIUS } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { cloudFolderNotice } from "../backup/cloudFolder";

export const showToast = (type: "success" | "error", text1: string, text2?: string): void =>
  toast.show({
    type,
    text1,
    text2,
    position: "bottom",
    bottomOffset: DEFAULT_TOAST_BOTTOM_OFFSET_ANDROID,
  });

/** Formats a backup's time. Text that isn't a date is returned unchanged. */
export function useBackupTime(): (text: string) => string {
  const { language } = useTranslation();
  return (text) => {
    const formatTemplate = "dd MMM yyyy HH:mm";
    return formatDate({ date: new Date(text), lng: language, formatTemplate }) || text;
  };
}

export function BackupCard({ children }: { children: ReactNode }) {
  const { colorScheme } = useColorMode();
  const colors = {
    backgroundColor: colorScheme.darkestGray,
    borderColor: colorScheme.modalDivider,
  };
  return <View style={[styles.card, colors]}>{children}</View>;
}

export function FolderNotice() {
  const notice = cloudFolderNotice();
  return notice && <BalanceNotice tone="warning" message={notice} />;
}

const styles = StyleSheet.create({
  card: { gap: 8, padding: 16, borderWidth: 1, borderRadius: RADIUS.card },
});
