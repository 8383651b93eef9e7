import { useMemo, useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { byLabelOrValue, ChoiceSheet } from "./ChoiceSheet";
import { countriesFor, countryName, useCountryNames } from "./countries";
import { FieldBox } from "./FieldBox";

type Props = { value: string; onChange: (code: string) => void };

/** Any country, by its name in the app's language. */
export function BrelCountryField({ value, onChange }: Props) {
  const { t, language } = useTranslation("card");
  const [isOpen, setIsOpen] = useState(false);
  const hasNames = useCountryNames(language);
  const options = useMemo(
    () =>
      hasNames
        ? countriesFor(language).map(({ code, name }) => ({ value: code, label: name }))
        : [],
    [hasNames, language],
  );
  return (
    <>
      <FieldBox
        label={t("kyc.country")}
        text={value ? countryName(value, language) : undefined}
        placeholder={t("kyc.countryPlaceholder")}
        onPress={() => setIsOpen(true)}
      />
      <ChoiceSheet
        visible={isOpen}
        title={t("kyc.country")}
        options={options}
        value={value}
        onChoose={onChange}
        onClose={() => setIsOpen(false)}
        search={{ placeholder: t("kyc.countrySearch"), matches: byLabelOrValue }}
      />
    </>
  );
}
