import { useMutation, useQuery } from "@tanstack/react-query";
import { useIsFocused } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { systemSettings } from "@/platform/systemSettings";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Text } from "@/ui/text/Text";
import { Hint, Section } from "../components/Section";
import { enableCardNotifications, getCardNotificationPermission } from "../notices/cardNotices";

/** Shows whether notifications about verification codes are on, and lets the user turn them on. */
export function BrelNotificationSettings() {
  const { t } = useTranslation("card");
  // Fetched again each time the user returns, since they may have changed it in the system's settings.
  const permission = useQuery({
    queryKey: ["cardNotificationPermission"],
    queryFn: getCardNotificationPermission,
    enabled: useIsFocused(),
    networkMode: "always",
    retry: false,
    refetchInterval: false,
  });
  const { available, granted, canAskAgain = true } = permission.data ?? {};
  const change = useMutation({
    mutationFn: () => (canAskAgain ? enableCardNotifications() : systemSettings.open()),
    onSuccess: () => permission.refetch(),
  });

  const isSettled = granted || available === false;
  // A web page can't open the browser's settings.
  const canChange = canAskAgain || systemSettings.canOpen;
  return (
    <Section title={t("notifications.title")}>
      <Text variant="body">{t("notifications.description")}</Text>
      {isSettled ? (
        <Hint>{t(granted ? "notifications.enabled" : "notifications.unavailable")}</Hint>
      ) : canChange ? (
        <Button
          loading={change.isPending}
          disabled={permission.data === undefined && !permission.isError}
          onPress={() => change.mutate()}
        >
          {t(canAskAgain ? "notifications.enable" : "notifications.settings")}
        </Button>
      ) : null}
      {(permission.isError || change.isError) && (
        <FieldMessage>{t("notifications.error")}</FieldMessage>
      )}
    </Section>
  );
}
