import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { Text } from "@/ui/text/Text";
import { Section } from "../components/Section";

/** For somebody who has cards, but not the word of the issuer that would make the next one. */
export function BrelVerifyPanel({ onStart }: { onStart: () => void }) {
  const { t } = useTranslation("card");
  return (
    <Section title={t("verifyIssuer.title")}>
      <Text variant="body">{t("verifyIssuer.body")}</Text>
      <Button onPress={onStart}>{t("verifyIssuer.start")}</Button>
    </Section>
  );
}
