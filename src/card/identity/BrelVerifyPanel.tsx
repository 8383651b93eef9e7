import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { Text } from "@/ui/text/Text";
import { Section } from "../components/Section";

/** For users who already have cards, but haven't been approved by the issuer of their next one. */
export function BrelVerifyPanel({ onStart }: { onStart: () => void }) {
  const { t } = useTranslation("card");
  return (
    <Section title={t("verifyIssuer.title")}>
      <Text variant="body">{t("verifyIssuer.body")}</Text>
      <Button onPress={onStart}>{t("verifyIssuer.start")}</Button>
    </Section>
  );
}
