import { useCallback, useEffect, useEffectEvent, useRef, useState, type RefObject } from "react";
import type { ScrollView, View } from "react-native";
import { useStore } from "zustand";
import { useTranslation } from "@/i18n/useTranslation";
import type { BrelRemitFieldRecord } from "../../client/remitCalls";
import { scrollToRow } from "../../components/scrollToRow";
import type { RemitValues } from "./remitFields";
import { createRemitForm } from "./remitForm";
import { remitBanner, serverFieldErrors, type RemitErrors } from "./remitMessage";
import { validateRemitFields } from "./remitValidation";

/** Brings the first field into view with which something is wrong. */
function useRemitFieldScroll(scrollRef: RefObject<ScrollView | null>) {
  const [views] = useState(() => new Map<string, View>());
  const registerField = useCallback(
    (name: string) => (view: View | null) => {
      if (view) views.set(name, view);
      else views.delete(name);
    },
    [views],
  );
  const scrollToFirstError = (names: readonly string[], errors: RemitErrors) => {
    const first = names.find((name) => errors[name]);
    if (first !== undefined) scrollToRow(scrollRef.current, views.get(first));
  };
  return { registerField, scrollToFirstError };
}

type Options = {
  /** Of the page around the form; without it the form has one to give. */
  scrollRef?: RefObject<ScrollView | null>;
  initialValues?: RemitValues;
  /** Names the version of these values: another one replaces what is in the form. */
  initialKey?: string;
};

/** The state of one form that the service describes. `fields` are those that the user fills in. */
export function useRemitTemplateForm(
  fields: readonly BrelRemitFieldRecord[],
  { initialValues, initialKey = "", scrollRef: given }: Options = {},
) {
  const { language } = useTranslation();
  const [form] = useState(() => createRemitForm(initialValues));
  const ownRef = useRef<ScrollView>(null);
  const scrollRef = given ?? ownRef;
  const { registerField, scrollToFirstError } = useRemitFieldScroll(scrollRef);
  const names = fields.map(({ field_name: name }) => name);
  const fill = useEffectEvent(() => {
    if (initialValues) form.fill(initialKey, initialValues);
  });
  useEffect(() => fill(), [initialKey]);

  const showErrors = (errors: RemitErrors) => {
    form.setErrors(errors);
    scrollToFirstError(names, errors);
  };
  return {
    form,
    scrollRef,
    registerField,
    banner: useStore(form.store, (state) => state.banner),
    /** Whether it can be sent; if not, the fields say why. */
    validate: (): boolean => {
      const errors = validateRemitFields(fields, form.values(), language);
      showErrors(errors);
      return Object.keys(errors).length === 0;
    },
    applyServerError: (error: unknown) => {
      form.setBanner(remitBanner(error, fields));
      showErrors(serverFieldErrors(error));
    },
  };
}

export type RemitTemplateForm = ReturnType<typeof useRemitTemplateForm>;
