/*
 * Shows the fields of a stored record, any banner from the form and a save button. The form state
 * comes from `template`, while the caller does the saving through `onSave` and reports its
 * progress in `isSaving`. A required document blocks saving, because documents can't be sent. The
 * warning at the top then tells the user why the button is disabled.
 */
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import type { BrelRemitFieldRecord } from "../../client/remitCalls";
import { BrelRemitBanner } from "../components/BrelRemitBanner";
import { BrelRemitFieldGroup } from "./BrelRemitFieldGroup";
import { unsupportedRequiredFields } from "./remitFields";
import { remitBannerText } from "./remitMessage";
import type { RemitTemplateForm } from "./useRemitTemplateForm";

type Props = {
  template: RemitTemplateForm;
  fields: readonly BrelRemitFieldRecord[];
  saveCaption: string;
  isSaving: boolean;
  onSave: () => void;
};

/** A form for a record that the service stores, with a save button. */
export function TemplateForm({ template, fields, saveCaption, isSaving, onSave }: Props) {
  const { t } = useTranslation("remit");
  const { form, registerField, banner } = template;
  // Counts required document fields only. An optional one doesn't stop the user from saving.
  const blocked = unsupportedRequiredFields(fields).length;
  return (
    <>
      <FileBlocked count={blocked} />
      <BrelRemitFieldGroup form={form} registerField={registerField} fields={fields} />
      {banner && <BrelRemitBanner>{remitBannerText(t, banner)}</BrelRemitBanner>}
      <Button disabled={blocked > 0 || fields.length === 0} loading={isSaving} onPress={onSave}>
        {saveCaption}
      </Button>
    </>
  );
}

/** Warns that the form requires documents, which the app can't send. */
export function FileBlocked({ count }: { count: number }) {
  const { t } = useTranslation("remit");
  // The comparison gives `false` for a count of 0, which renders nothing. A bare `count &&` would
  // hand the number 0 to React Native, which can't render it outside a text element.
  return (
    count > 0 && (
      <BrelRemitBanner tone="warning">{t("field.fileBlocked", { count })}</BrelRemitBanner>
    )
  );
}
