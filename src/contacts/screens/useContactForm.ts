import { useState } from "react";
import { withoutInvisible } from "@/base/addresses/addresses";
import type { TextKey } from "@/i18n/keys";
import { cleanAccountName } from "@/user/accounts/accountName";
import type { NewContact } from "../addressBook";
import {
  contactOf,
  problemsOf,
  type ContactFields,
  type ContactContext,
  type ContactProblems,
} from "../contactForm";

type ValidatedFields = Partial<Record<keyof ContactFields, true>>;

const CLEAN: Record<keyof ContactFields, (typed: string) => string> = {
  nickname: cleanAccountName,
  address: withoutInvisible,
  note: (typed) => typed,
};

const ALL: ValidatedFields = { nickname: true, address: true };

/** The text typed into a contact form, and its errors. A field is validated as soon as it changes. */
export function useContactForm(initial: ContactFields, context: ContactContext) {
  const [fields, setFields] = useState(initial);
  const [validated, setValidated] = useState<ValidatedFields>({});
  /** An error from the address book itself. */
  const [saveError, setSaveError] = useState<TextKey>();
  const found = problemsOf(fields, context);
  const problems: ContactProblems = {
    nickname: saveError ?? (validated.nickname && found.nickname),
    address: validated.address && found.address,
  };
  const validate = (more = ALL) => {
    setSaveError(undefined);
    setValidated((before) => ({ ...before, ...more }));
  };
  return {
    fields,
    problems,
    /** Also call this when the rules for validating the fields change. */
    validate,
    change: (field: keyof ContactFields) => (typed: string) => {
      const text = CLEAN[field](typed);
      setFields((before) => ({ ...before, [field]: text }));
      validate({ [field]: true });
    },
    /** `save` returns the key of the error message if it failed. */
    submit: (save: (contact: NewContact) => TextKey | undefined) => {
      validate();
      if (found.nickname || found.address) return;
      setSaveError(save(contactOf(fields, context.chainType)));
    },
  };
}

export type ContactForm = ReturnType<typeof useContactForm>;
