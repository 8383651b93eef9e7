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

/** Scrolls to the first field with an error. */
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
  /** The scroll view around the form. Without it, the page must use the `scrollRef` that the hook returns. */
  scrollRef?: RefObject<ScrollView | null>;
  initialValues?: RemitValues;
  /** Identifies the version of `initialValues`. A new version replaces what's in the form. */
  initialKey?: string;
};

/** The state of a form that the service describes. `fields` are the ones that the user fills in. */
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
    /** Returns whether the form can be sent. If not, the fields show why. */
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
