import { useMutation, useQuery } from "@tanstack/react-query";
import { useIsFocused } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { systemSettings } from "@/platform/systemSettings";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Text } from "@/ui/text/Text";
import { Hint, Section } from "../components/Section";
import { enableCardNotifications, getCardNotificationPermission } from "../notices/cardNotices";

/** Whether the system may tell of codes, and the way to let it. */
export function BrelNotificationSettings() {
  const { t } = useTranslation("card");
  // The user may change it in the system's settings: it is read at each return.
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
  // A browser has no settings that a page can open.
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
