import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "@/i18n/useTranslation";
import { systemAlert } from "@/platform/systemAlert";
import { Button } from "@/ui/buttons/Button";
import { Text } from "@/ui/text/Text";
import { brelCreateCardholder } from "../client/cardCalls";
import { brelFailure } from "../client/cardClient";
import { refreshBrel } from "../client/cardQueries";
import { Section } from "../components/Section";

type Props = {
  /** Called instead of creating a cardholder, for an issuer that doesn't need one. */
  onContinue?: () => void;
};

/** The first step of a new account. */
export function AccountSetUp({ onContinue }: Props) {
  const { t } = useTranslation("card");
  const create = useMutation({
    mutationFn: brelCreateCardholder,
    // Also after an error, since the service may have created the cardholder before the response was lost.
    onSettled: () => Promise.all([refreshBrel("cardholder"), refreshBrel("cards")]),
    onError: (error) =>
      systemAlert.show({
        title: t("common:failed"),
        message: brelFailure(error).detail || t("cardholder.title"),
      }),
  });
  return (
    <Section title={t("cardholder.title")}>
      <Text variant="body">{t("cardholder.body")}</Text>
      <Button loading={create.isPending} onPress={onContinue ?? (() => create.mutate())}>
        {t("cardholder.continue")}
      </Button>
    </Section>
  );
}
