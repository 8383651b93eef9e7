/*
 * Loads the cities for the chosen state and offers them in a searchable select field. The parent
 * field's value drives everything: it's part of the query, it enables the field, and it picks the
 * placeholder. The form keeps the chosen city, so this component reports changes through
 * `onChange`, including the reset of a city that the loaded list doesn't contain.
 */
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import type { BrelRemitCorridorRecord } from "../../client/remitCalls";
import { BrelSearchSelectField } from "../../fields/BrelSelectFields";
import { remitQueries, useRemitQuery } from "../access/remitQueries";
import { remitFailureText } from "./remitMessage";

type Props = {
  title: string;
  corridor: BrelRemitCorridorRecord;
  parentName: string;
  parentValue: string;
  value: string;
  onChange: (value: string) => void;
};

/** Lets the user choose among the cities of a state that have banks. */
export function BrelRemitBankCityField({
  title,
  corridor,
  parentName,
  parentValue,
  value,
  onChange,
}: Props) {
  const { t } = useTranslation("remit");
  // Without a parent value there's nothing to ask for, so the request waits until one is chosen.
  const cities = useRemitQuery(remitQueries.bankCities(corridor, parentValue), {
    enabled: parentValue !== "",
  });
  // An option without a label shows its ID.
  const options = (cities.data?.items ?? []).map(({ valueId, value: label = valueId }) => ({
    value: valueId,
    label,
  }));
  // The check needs a loaded list with options. While the list is missing or empty, the value
  // stays, so a prefilled city isn't lost before its options arrive.
  const isUnavailable =
    value !== "" && options.length > 0 && !options.some((option) => option.value === value);
  // An effect event calls the latest `onChange` without being a dependency, so a new callback from
  // the parent doesn't run the effect again.
  const clear = useEffectEvent(() => onChange(""));
  useEffect(() => {
    if (isUnavailable) clear();
  }, [isUnavailable]);
  return (
    <>
      <BrelSearchSelectField
        title={title}
        value={value}
        options={options}
        disabled={parentValue === "" || cities.data === undefined}
        placeholder={
          parentValue
            ? t("field.selectPlaceholder")
            : t("field.chooseParentFirst", { parent: parentName })
        }
        onChange={onChange}
      />
      {cities.isLoading && <LoadingIndicator />}
      {cities.isError && (
        <>
          <FieldMessage>
            {`${t("field.optionsFailed")} ${remitFailureText(t, cities.error)}`}
          </FieldMessage>
          <OutlinedButton
            style={{ marginTop: 8 }}
            loading={cities.isFetching}
            onPress={() => void cities.refetch()}
          >
            {t("common:retry")}
          </OutlinedButton>
        </>
      )}
    </>
  );
}
