import { useRoute, type RouteProp } from "@react-navigation/native";
import { useState } from "react";
import { queryClient } from "@/base/query/queryClient";
import { useTranslation } from "@/i18n/useTranslation";
import { TextField } from "@/ui/fields/TextField";
import { Text } from "@/ui/text/Text";
import { brelRemitCreateBeneficiary, brelRemitUpdateBeneficiary } from "../../client/remitCalls";
import { FormRow } from "../../components/FormRow";
import { Section } from "../../components/Section";
import {
  refreshRemit,
  remitQueries,
  useRemitQuery,
  useRemitQueryScope,
} from "../access/remitQueries";
import { fieldsForParty } from "../form/remitFields";
import { remitErrorText, type RemitMessage } from "../form/remitMessage";
import { remitFieldPayload } from "../form/remitValidation";
import { TemplateForm } from "../form/TemplateForm";
import { useRemitSave } from "../form/useRemitSave";
import { useRemitTemplateForm } from "../form/useRemitTemplateForm";
import { BrelRemitScreenShell, ForSignedIn } from "../components/BrelRemitScreenShell";
import { RemitQueryBoundary } from "../components/RemitQueryBoundary";
import { isServerOwnedField } from "../send/sendFormFields";
import type { RemitRoutes } from "./routes";

const MAX_LABEL_LENGTH = 64;

function labelProblem(label: string): RemitMessage | undefined {
  if (!label) return { key: "remit:validation.label" };
  return Array.from(label).length > MAX_LABEL_LENGTH
    ? { key: "remit:validation.labelTooLong", params: { count: MAX_LABEL_LENGTH } }
    : undefined;
}

/** Adds or edits a payee. */
export function BrelRemitPayeeForm() {
  const { t } = useTranslation("remit");
  const { params } = useRoute<RouteProp<RemitRoutes, "brelRemitPayee">>();
  const id = params?.beneficiaryId;
  const { key } = useRemitQueryScope();
  const definitions = useRemitQuery(remitQueries.payeeFields);
  const payee = useRemitQuery(remitQueries.payee(id ?? ""), { enabled: !!id });
  const fields = fieldsForParty(definitions.data?.items ?? [], "receiver").filter(
    (field) => !isServerOwnedField(field),
  );
  const stored = payee.data;
  const template = useRemitTemplateForm(fields, {
    initialValues: stored && (stored.fields ?? {}),
    initialKey: stored && `${stored.id}|${stored.updated_at ?? ""}`,
  });

  const [{ name, of }, setName] = useState({ name: "", of: "" });
  const [hasAttempted, setHasAttempted] = useState(false);
  const storedName = stored?.label ?? "";
  if (of !== storedName) setName({ name: storedName, of: storedName });
  const label = name.trim();
  const labelError = labelProblem(label);
  const problem = hasAttempted && labelError ? remitErrorText(t, labelError) : undefined;

  const { isSaving, save } = useRemitSave({
    template,
    save: () => {
      const body = { label, fields: remitFieldPayload(fields, template.form.values()) };
      return id ? brelRemitUpdateBeneficiary(id, body) : brelRemitCreateBeneficiary(body);
    },
    onSaved: (saved) => {
      queryClient.setQueryData(key("payee", saved.id), saved);
      void refreshRemit("payees");
      void refreshRemit("sendForm");
    },
  });
  const trySave = () => {
    setHasAttempted(true);
    if (template.validate() && !labelError) save();
  };
  return (
    <BrelRemitScreenShell scrollRef={template.scrollRef}>
      <ForSignedIn>
        <Section title={t(id ? "payee.editTitle" : "payee.newTitle")}>
          <Text variant="body">{t("payees.body")}</Text>
          <RemitQueryBoundary
            needs={id ? [definitions, payee] : [definitions]}
            failureText={t("payee.noFields")}
          >
            <FormRow label={t("payee.nickname")} isWrong={!!problem} problem={problem}>
              <TextField
                value={name}
                onChangeText={(text) => setName({ name: text, of: storedName })}
                onBlur={() => setHasAttempted(true)}
                aria-label={t("payee.nickname")}
                placeholder={t("payee.nicknamePlaceholder")}
              />
            </FormRow>
            {fields.length === 0 && <Text variant="body">{t("payee.noFields")}</Text>}
            <TemplateForm
              template={template}
              fields={fields}
              saveCaption={t(id ? "payee.saveChanges" : "payee.save")}
              isSaving={isSaving}
              onSave={trySave}
            />
          </RemitQueryBoundary>
        </Section>
      </ForSignedIn>
    </BrelRemitScreenShell>
  );
}
