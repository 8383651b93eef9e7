/*
 * Shows the country field and the shared identity rows as one form, and sends the papers to Tevau.
 * The form's state lives in useIdentityForm, and the rows read and change it through the `form`
 * object.
 */
import type { RefObject } from "react";
import type { ScrollView } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import type { BrelTevauCheck } from "../client/cardSchemas";
import { BrelCountryField } from "../fields/BrelCountryField";
import { Section } from "../components/Section";
import { IdentityRows, Row } from "./IdentityRows";
import { submitToTevau } from "./submitKyc";
import { useIdentityForm } from "./useIdentityForm";

type Props = {
  onSubmitted: (answer: BrelTevauCheck) => void;
  scrollRef?: RefObject<ScrollView | null>;
};

/** The form for submitting documents only to Tevau. */
export function BrelKycSection({ onSubmitted, scrollRef }: Props) {
  const { t } = useTranslation("card");
  // The "screen" variant has no gender, address or phone rows. That's why changing the country
  // doesn't have to empty a town here.
  const form = useIdentityForm({
    kind: "screen",
    scrollRef,
    // onSubmitted runs only if the request succeeds. Otherwise the rejected promise goes back to
    // the form.
    submit: async (papers) => onSubmitted(await submitToTevau(papers, false)),
  });
  return (
    <Section title={t("kyc.title")}>
      <Text variant="body">{t("kyc.body")}</Text>
      <Row form={form} name="country" label="card:kyc.country">
        {() => (
          <BrelCountryField
            value={form.values.country}
            onChange={(country) => form.change({ country })}
          />
        )}
      </Row>
      <IdentityRows form={form} />
    </Section>
  );
}
