/*
 * Lets the signed-in user enter or edit their own sender details. Two queries feed the form: the
 * field definitions decide which inputs appear, and the stored record supplies their initial
 * values. A save sends the form's values, puts the answer in the query cache and refreshes the
 * send form. If the stored record can't be loaded, the form still opens, with an error and a retry
 * button above it.
 */
import { queryClient } from "@/base/query/queryClient";
import { useLastFailure } from "@/base/query/useLastFailure";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { hasLoadFailed } from "@/ui/loading/QueryBoundary";
import { Text } from "@/ui/text/Text";
import { brelRemitSaveSender } from "../../client/remitCalls";
import { Section } from "../../components/Section";
import {
  refreshRemit,
  remitQueries,
  useRemitQuery,
  useRemitQueryScope,
} from "../access/remitQueries";
import { fieldsForParty } from "../form/remitFields";
import { remitFailureText } from "../form/remitMessage";
import { remitFieldPayload } from "../form/remitValidation";
import { TemplateForm } from "../form/TemplateForm";
import { useRemitSave } from "../form/useRemitSave";
import { useRemitTemplateForm } from "../form/useRemitTemplateForm";
import { BrelRemitScreenShell, ForSignedIn } from "../components/BrelRemitScreenShell";
import { ErrorWithRetry, RemitQueryBoundary } from "../components/RemitQueryBoundary";
import { isServerOwnedField } from "../send/sendFormFields";

/** The user's own details, which foreign banks require. */
export function BrelRemitSender() {
  const { t } = useTranslation("remit");
  const { key } = useRemitQueryScope();
  const definitions = useRemitQuery(remitQueries.senderFields);
  const sender = useRemitQuery(remitQueries.sender);
  // The same filtered list feeds the form and the payload, so a field dropped here is neither
  // shown nor sent. Until the definitions arrive, the list is empty.
  const fields = fieldsForParty(definitions.data?.items ?? [], "sender").filter(
    (field) => !isServerOwnedField(field),
  );
  const stored = sender.data;
  // Both options stay undefined until a record is loaded, whereas a loaded record without fields
  // gives an empty object. The key changes with the set flag or the update time: an unset record
  // without a time has the key "false|".
  const template = useRemitTemplateForm(fields, {
    initialValues: stored && (stored.fields ?? {}),
    initialKey: stored && `${stored.set}|${stored.updated_at ?? ""}`,
  });
  const { isSaving, save } = useRemitSave({
    template,
    save: () => brelRemitSaveSender(remitFieldPayload(fields, template.form.values())),
    onSaved: (saved) => {
      queryClient.setQueryData(key("sender"), saved);
      // The send form's answer says whether a sender profile is set, so a cached one could be
      // outdated after this save. The save doesn't wait for the refresh.
      void refreshRemit("sendForm");
      toast.show({ type: "success", position: "bottom", text1: t("sender.saved") });
    },
  });
  // The strict comparison matters: while nothing is loaded, stored is undefined and the editing
  // texts are shown, not the first-time ones.
  const isFirstTime = stored?.set === false;
  const senderFailure = useLastFailure(sender.error);
  // When this holds, the boundary below waits for the definitions alone. The second condition
  // guarantees that there is a failure to turn into text.
  const hasNoRecord = hasLoadFailed(sender) && senderFailure !== undefined;
  return (
    <BrelRemitScreenShell scrollRef={template.scrollRef}>
      <ForSignedIn>
        <Section title={t(isFirstTime ? "sender.firstTimeTitle" : "sender.title")}>
          <Text variant="body">{t(isFirstTime ? "sender.firstTimeBody" : "sender.editBody")}</Text>
          <RemitQueryBoundary
            // If the saved details can't be loaded, the user can still fill in the form from scratch.
            needs={hasNoRecord ? [definitions] : [definitions, sender]}
            failureText={t("sender.noFields")}
            isEmpty={fields.length === 0}
            empty={<Text variant="body">{t("sender.noFields")}</Text>}
          >
            {hasNoRecord && (
              <ErrorWithRetry
                text={remitFailureText(t, senderFailure)}
                isBusy={sender.isFetching}
                onRetry={() => void sender.refetch()}
              />
            )}
            <TemplateForm
              template={template}
              fields={fields}
              saveCaption={t("sender.save")}
              isSaving={isSaving}
              onSave={() => template.validate() && save()}
            />
          </RemitQueryBoundary>
        </Section>
      </ForSignedIn>
    </BrelRemitScreenShell>
  );
}
