// The service describes its forms field by field. These rules turn a description into what the user sees.
import { DEFAULT_LANG } from "@/i18n/languages";
import type { BrelRemitFieldRecord, BrelRemitSelectOption } from "../../client/remitCalls";

export type RemitParty = "sender" | "receiver" | "common";
export const REMIT_PARTIES: readonly RemitParty[] = ["sender", "receiver", "common"];

const normalize = (text: string | undefined) => text?.trim().toLowerCase() ?? "";

/** Sorted by `sorting`, then by name. Fields without `sorting` come last. */
export function sortRemitFields<F extends BrelRemitFieldRecord>(fields: readonly F[]): F[] {
  return [...fields].sort((one, other) => {
    const [first, second] = [one.sorting ?? Infinity, other.sorting ?? Infinity];
    return first === second ? one.field_name.localeCompare(other.field_name) : first - second;
  });
}

function remitParty({ field_user_type: type }: BrelRemitFieldRecord): RemitParty {
  const party = normalize(type);
  return party === "sender" || party === "receiver" ? party : "common";
}

export const fieldsForParty = <F extends BrelRemitFieldRecord>(
  fields: readonly F[],
  party: RemitParty,
): F[] => sortRemitFields(fields.filter((field) => remitParty(field) === party));

const isChineseLanguage = (language: string): boolean => language.toLowerCase().startsWith("zh");

const inLanguage = (language: string, text?: string, chinese?: string): string =>
  (isChineseLanguage(language) && chinese?.trim()) || text?.trim() || "";

export function remitFieldTitle(
  field: BrelRemitFieldRecord,
  language: string = DEFAULT_LANG,
): string {
  const label = field.field_label?.trim() ?? "";
  return (
    inLanguage(language, field.field_title, field.field_title_zh) ||
    (label.length > 1 ? label : field.field_name)
  );
}

export const remitFieldDescription = (
  { field_description: text, field_description_zh: chinese }: BrelRemitFieldRecord,
  language: string = DEFAULT_LANG,
): string => inLanguage(language, text, chinese);

/** The service's own message for a value with the wrong length or format. */
export const remitFieldMessage = (
  { message_en: english, message_zh: chinese }: BrelRemitFieldRecord,
  language: string,
): string => (isChineseLanguage(language) ? chinese : english)?.trim() ?? "";

export const fixedValue = ({ fixed_value: value }: BrelRemitFieldRecord): string =>
  value?.trim() ?? "";

export const fieldType = ({ field_type: type }: BrelRemitFieldRecord): string => normalize(type);

export const selectOptions = ({
  select_values: options,
}: BrelRemitFieldRecord): readonly BrelRemitSelectOption[] => options ?? [];

/**
 * A select field without options. It's shown as a text field, except for bank cities, whose options are loaded
 * separately.
 */
export const isOptionlessSelect = (field: BrelRemitFieldRecord): boolean =>
  fieldType(field) === "select" && selectOptions(field).length === 0;

/** Documents can't be sent with a form. */
export const isSupportedFieldType = (field: BrelRemitFieldRecord): boolean =>
  fieldType(field) !== "file";

export const unsupportedRequiredFields = <F extends BrelRemitFieldRecord>(
  fields: readonly F[],
): F[] => fields.filter((field) => field.required && !isSupportedFieldType(field));

export const isDependentSelect = ({ depends_on: parent }: BrelRemitFieldRecord): boolean =>
  !!parent;

/** By field name. */
export type RemitValues = Readonly<Partial<Record<string, string>>>;

export const dependsOnValue = (
  { depends_on: parent }: BrelRemitFieldRecord,
  values: RemitValues,
): string => (parent && values[parent]?.trim()) || "";
