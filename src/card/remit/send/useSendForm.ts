import { useCallback, useEffect, useEffectEvent, useRef, type RefObject } from "react";
import type { ScrollView } from "react-native";
import type { BrelRemitCorridorRecord, BrelRemitFieldRecord } from "../../client/remitCalls";
import { remitQueries, useRemitQuery } from "../access/remitQueries";
import { fixedValue, REMIT_PARTIES } from "../form/remitFields";
import { dependentsOf } from "../form/remitForm";
import { useRemitTemplateForm } from "../form/useRemitTemplateForm";
import { askedSendFormFields, corridorKey, sendFormValues } from "./sendFormFields";

type Choice = {
  corridor: BrelRemitCorridorRecord | undefined;
  payeeId: string;
  /** Called when a response has changed the form, so that a quote accepted before that no longer counts. */
  onChanged: () => void;
  scrollRef: RefObject<ScrollView | null>;
};

const NO_FIELDS: readonly BrelRemitFieldRecord[] = [];

/**
 * The form for a corridor and a payee. The service prefills it for each new choice. It's refetched whenever the user
 * returns to the app, but later responses never overwrite what the user has typed, or the money could go somewhere
 * else.
 */
export function useSendForm({ corridor, payeeId, onChanged, scrollRef }: Choice) {
  const isChosen = corridor !== undefined;
  // The query needs a corridor even while it's disabled.
  const queryCorridor = corridor ?? {
    payout_currency: "",
    transfer_type_id: "",
    payout_method_id: "",
  };
  const query = useRemitQuery(remitQueries.sendForm(queryCorridor, payeeId), { enabled: isChosen });
  const answer = isChosen ? query.data : undefined;
  const items = answer?.items ?? NO_FIELDS;
  const fields = REMIT_PARTIES.flatMap((party) => askedSendFormFields(items, party));
  const template = useRemitTemplateForm(fields, { scrollRef });
  const { form } = template;

  const choice = isChosen ? `${corridorKey(corridor)}|${payeeId}` : "";
  const names = fields.map(({ field_name: name }) => name).join("|");
  // Includes fixed values, which are sent too but aren't among the form's own values.
  const fieldsKey = JSON.stringify(fields.map((field) => [field.field_name, fixedValue(field)]));
  const lastFieldsKey = useRef<string>(undefined);
  const fill = useEffectEvent(() => {
    const hasChanged = form.fill(choice, answer && sendFormValues(answer));
    if (!answer) return;
    if (hasChanged || lastFieldsKey.current !== fieldsKey) onChanged();
    lastFieldsKey.current = fieldsKey;
  });
  useEffect(() => fill(), [choice, answer]);

  /** For changes by the user. Clears the fields that depend on the old value. */
  const change = useCallback(
    (name: string, value: string) => {
      const isOther = (form.values()[name] ?? "") !== value;
      form.setValue(name, value);
      if (!isOther) return;
      for (const child of dependentsOf(items, name)) form.setValue(child, "");
    },
    [form, items],
  );
  return { query, answer, items, fields, names, template, change };
}

export type SendForm = ReturnType<typeof useSendForm>;
