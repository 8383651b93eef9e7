/*
 * Renders a list of service fields and connects each one to the form's store. The group passes the
 * same shared props to every field, and each field then subscribes to its own value, its error and
 * its parent's value. Edits go back by field name through `onChange`, or through the form's
 * `setValue` if none is given.
 */
import { memo } from "react";
import { View } from "react-native";
import { useStore } from "zustand";
import type { BrelRemitCorridorRecord, BrelRemitFieldRecord } from "../../client/remitCalls";
import type { ReadOnlyRows } from "../send/sendFormFields";
import { BrelRemitFieldInput } from "./BrelRemitFieldInput";
import { dependsOnValue } from "./remitFields";
import type { RemitForm } from "./remitForm";
import type { RemitTemplateForm } from "./useRemitTemplateForm";

type Shared = {
  form: RemitForm;
  registerField: RemitTemplateForm["registerField"];
  corridor?: BrelRemitCorridorRecord;
  /** Replaces the form's own `setValue`. Must be a stable function, or all fields render on every key press. */
  onChange?: (name: string, value: string) => void;
};
type Props = Shared & { fields: readonly BrelRemitFieldRecord[]; readOnly?: ReadOnlyRows };

export const BrelRemitFieldGroup = ({ fields, readOnly, ...shared }: Props) =>
  fields.map((field) => {
    // Read-only rows are looked up by the trimmed name, whereas the form's values use the name as
    // the service sent it.
    const entry = readOnly?.[field.field_name.trim()];
    return (
      <FieldOfForm
        key={field.field_name}
        {...shared}
        field={field}
        readOnly={entry && (entry.text ?? "")}
      />
    );
  });

type FieldProps = Shared & { field: BrelRemitFieldRecord; readOnly?: string };

/**
 * `memo` skips fields whose props are unchanged when the group renders again. That works only
 * while `form`, `registerField` and `corridor` keep their identity.
 */
const FieldOfForm = memo(function FieldOfForm({
  form,
  registerField,
  corridor,
  onChange = form.setValue,
  field,
  readOnly,
}: FieldProps) {
  const name = field.field_name;
  // The selectors return a string or a stored error object, not a new object, so a key press in
  // another field leaves their results equal and causes no render here.
  const value = useStore(form.store, ({ values }) => values[name] ?? "");
  const error = useStore(form.store, ({ errors }) => errors[name]);
  // Empty if the field has no parent or the parent is blank.
  const parentValue = useStore(form.store, ({ values }) => dependsOnValue(field, values));
  return (
    <View ref={registerField(name)} collapsable={false}>
      <BrelRemitFieldInput
        field={field}
        value={value}
        error={error}
        readOnly={readOnly}
        corridor={corridor}
        parentValue={parentValue}
        onChange={(next) => onChange(name, next)}
      />
    </View>
  );
});
