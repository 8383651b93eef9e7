import { useMemo } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { ChoiceField } from "./BrelSelectFields";
import { byLabelOrValue } from "./ChoiceSheet";
import { countriesFor, countryName, useAreCountryNamesLoaded } from "./countries";

type Props = { value: string; onChange: (code: string) => void };

/** Lets the user choose any country, by its name in the app's language. */
export function BrelCountryField({ value, onChange }: Props) {
  const { t, language } = useTranslation("card");
  const hasNames = useAreCountryNamesLoaded(language);
  const options = useMemo(
    () =>
      hasNames
        ? countriesFor(language).map(({ code, name }) => ({ value: code, label: name }))
        : [],
    [hasNames, language],
  );
  return (
    <ChoiceField
      title={t("kyc.country")}
      text={value ? countryName(value, language) : undefined}
      placeholder={t("kyc.countryPlaceholder")}
      value={value}
      options={options}
      onChange={onChange}
      search={{ placeholder: t("kyc.countrySearch"), matches: byLabelOrValue }}
    />
  );
}
