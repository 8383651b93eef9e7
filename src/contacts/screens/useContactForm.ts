import { useState } from "react";
import { withoutInvisible } from "@/base/addresses/addresses";
import type { TextKey } from "@/i18n/keys";
import { cleanAccountName } from "@/user/accounts/accountName";
import type { NewContact } from "../addressBook";
import {
  contactOf,
  problemsOf,
  type ContactFields,
  type ContactPlace,
  type ContactProblems,
} from "../contactForm";

type Judged = Partial<Record<keyof ContactFields, true>>;

const CLEAN: Record<keyof ContactFields, (typed: string) => string> = {
  nickname: cleanAccountName,
  address: withoutInvisible,
  note: (typed) => typed,
};

const ALL: Judged = { nickname: true, address: true };

/** What has been typed of a contact, and what is wrong with it. A field is judged from its first change on. */
export function useContactForm(initial: ContactFields, place: ContactPlace) {
  const [fields, setFields] = useState(initial);
  const [judged, setJudged] = useState<Judged>({});
  /** By the address book itself. */
  const [refusal, setRefusal] = useState<TextKey>();
  const found = problemsOf(fields, place);
  const problems: ContactProblems = {
    nickname: refusal ?? (judged.nickname && found.nickname),
    address: judged.address && found.address,
  };
  const judge = (more = ALL) => {
    setRefusal(undefined);
    setJudged((before) => ({ ...before, ...more }));
  };
  return {
    fields,
    problems,
    /** Also after a change of what the fields are judged by. */
    judge,
    change: (field: keyof ContactFields) => (typed: string) => {
      const text = CLEAN[field](typed);
      setFields((before) => ({ ...before, [field]: text }));
      judge({ [field]: true });
    },
    /** `save` tells why it couldn't. */
    submit: (save: (contact: NewContact) => TextKey | undefined) => {
      judge();
      if (found.nickname || found.address) return;
      setRefusal(save(contactOf(fields, place.chainType)));
    },
  };
}

export type ContactForm = ReturnType<typeof useContactForm>;
