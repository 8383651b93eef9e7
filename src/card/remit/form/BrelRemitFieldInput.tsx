/*
 * Turns one field description into what the user sees. A value that the user can't edit becomes a
 * summary row. Anything else becomes a labeled form row, in which `Control` picks the input by the
 * field's type, its options and its dependency. The component keeps no state: the value comes in
 * as a prop and each change leaves through `onChange`.
 */
import { memo } from "react";
import { withAsciiDigits } from "@/base/amounts/asciiDigits";
import { useTranslation } from "@/i18n/useTranslation";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TextField } from "@/ui/fields/TextField";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import type { BrelRemitCorridorRecord, BrelRemitFieldRecord } from "../../client/remitCalls";
import { BrelDateField } from "../../fields/BrelDateField";
import { BrelSearchSelectField, BrelSelectField } from "../../fields/BrelSelectFields";
import { FormRow } from "../../components/FormRow";
import { Hint } from "../../components/Section";
import { BrelRemitBankCityField } from "./BrelRemitBankCityField";
import { remitDateYearRange } from "./remitDates";
import {
  fieldType,
  fixedValue,
  isDependentSelect,
  isOptionlessSelect,
  remitFieldDescription,
  remitFieldTitle,
  selectOptions,
} from "./remitFields";
import { remitErrorText, type RemitMessage } from "./remitMessage";

type Props = {
  field: BrelRemitFieldRecord;
  value: string;
  error?: RemitMessage;
  /** The value, if the app fills it in. Empty while it depends on a quote that isn't there yet. */
  readOnly?: string;
  /** Needed to load the bank cities of a state. Without it, only the field's own options are offered. */
  corridor?: BrelRemitCorridorRecord;
  /** Value of the field that this one depends on. */
  parentValue?: string;
  onChange: (value: string) => void;
};

/**
 * Six options still use the plain select field, while seven get the one with a search.
 */
const MAX_OPTIONS_WITHOUT_SEARCH = 6;

/** A form field as the service describes it. */
export const BrelRemitFieldInput = memo(function BrelRemitFieldInput(props: Props) {
  const { field, error, readOnly } = props;
  const { t, language } = useTranslation("remit");
  const title = remitFieldTitle(field, language);
  // The caption may carry the "optional" suffix, but the controls get the bare title.
  const caption = field.required ? title : `${title} ${t("field.optional")}`;
  const problem = error && remitErrorText(t, error);
  // A fixed value wins over `readOnly`.
  const shown = fixedValue(field) || (readOnly ?? "");
  // An empty `readOnly` still means that the app fills in the value, hence the check against
  // `undefined`. With "" the row shows the "set from quote" text, and with `undefined` and no
  // fixed value the field is editable.
  if (shown || readOnly !== undefined) {
    return (
      <>
        <SummaryRow emphasized label={caption} value={shown || t("field.setFromQuote")} />
        {problem && <FieldMessage>{problem}</FieldMessage>}
      </>
    );
  }
  return (
    <FormRow label={caption} isWrong={problem !== undefined} problem={problem}>
      <Control {...props} title={title} language={language} />
    </FormRow>
  );
});

/**
 * The order of the checks matters, since a field can meet several of them: documents first, then
 * dependent fields, selects, dates, and text for the rest.
 */
function Control({
  field,
  value,
  corridor,
  parentValue = "",
  onChange,
  title,
  language,
}: Props & { title: string; language: string }) {
  const { t } = useTranslation("remit");
  const type = fieldType(field);
  if (type === "file") return <Hint>{t("field.fileUnsupported", { title })}</Hint>;
  // Comes before the check for missing options, because a dependent select may arrive without any
  // and would otherwise become a text field. Without a corridor, the field falls through to the
  // cases below.
  if (corridor && isDependentSelect(field)) {
    return (
      <BrelRemitBankCityField
        title={title}
        corridor={corridor}
        parentName={field.depends_on ?? ""}
        parentValue={parentValue}
        value={value}
        onChange={onChange}
      />
    );
  }
  // Such a field has nothing to choose from, so it takes free text, which `validateRemitField`
  // accepts as well.
  const isTyped = isOptionlessSelect(field);
  if (type === "select" && !isTyped) {
    const options = selectOptions(field).map(({ valueId, value: label = valueId }) => ({
      value: valueId,
      label,
    }));
    const Select =
      options.length > MAX_OPTIONS_WITHOUT_SEARCH ? BrelSearchSelectField : BrelSelectField;
    const placeholder = t("field.selectPlaceholder");
    return <Select {...{ title, value, options, placeholder, onChange }} />;
  }
  if (type === "date") {
    return (
      <BrelDateField
        title={title}
        value={value}
        placeholder={t("field.datePlaceholder")}
        {...remitDateYearRange(field)}
        onChange={onChange}
      />
    );
  }
  // Serves as the placeholder. An empty description becomes `undefined`, so that no placeholder is
  // set.
  const description = remitFieldDescription(field, language);
  return (
    <TextField
      value={value}
      onChangeText={(text) => onChange(withAsciiDigits(text))}
      aria-label={title}
      autoCapitalize="none"
      autoCorrect={false}
      placeholder={isTyped ? t("field.optionlessSelect") : description || undefined}
    />
  );
}
