// What the user has filled in so far. Each field listens for itself alone: a key press in one redraws no other.
import { createStore } from "zustand/vanilla";
import type { BrelRemitFieldRecord } from "../../client/remitCalls";
import type { RemitValues } from "./remitFields";
import type { RemitErrors, RemitMessage } from "./remitMessage";

type State = {
  values: RemitValues;
  errors: RemitErrors;
  banner?: RemitMessage;
  /** What the user has typed or chosen since the form was last filled. */
  changed: ReadonlySet<string>;
  /** Whose values the service has given last. */
  filledFor?: string;
};

const without = <T extends object>(members: T, name: string): T =>
  Object.fromEntries(Object.entries(members).filter(([other]) => other !== name)) as T;

export function createRemitForm(initial: RemitValues = {}) {
  const store = createStore<State>(() => ({ values: initial, errors: {}, changed: new Set() }));
  const { getState, setState } = store;
  return {
    store,
    values: () => getState().values,
    /** By the user. */
    setValue: (name: string, value: string) =>
      setState(({ values, errors, changed }) => ({
        values: { ...values, [name]: value },
        errors: name in errors ? without(errors, name) : errors,
        banner: undefined,
        changed: changed.has(name) ? changed : new Set([...changed, name]),
      })),
    /**
     * What the service knows; `of` names the record or the choice to which it belongs. Another one takes the place of
     * all that stands here, but newer values of the same one leave alone what the user has touched, and so does the
     * very first answer: he may have begun without it. Tells whether anything has changed.
     */
    fill: (source: string, fresh: RemitValues | undefined): boolean => {
      const { values, changed, filledFor } = getState();
      const isOther = filledFor !== undefined && filledFor !== source;
      if (!fresh) {
        // Should the user come back to the one before, it begins anew as well.
        if (isOther) setState({ filledFor: "" });
        return false;
      }
      if (isOther) {
        setState({ values: fresh, errors: {}, changed: new Set(), filledFor: source });
        return true;
      }
      const names = new Set([...Object.keys(values), ...Object.keys(fresh)]);
      const differing = [...names].filter(
        (name) => !changed.has(name) && (values[name] ?? "") !== (fresh[name] ?? ""),
      );
      const updates = differing.map((name) => [name, fresh[name] ?? ""]);
      setState({ values: { ...values, ...Object.fromEntries(updates) }, filledFor: source });
      return differing.length > 0;
    },
    setErrors: (errors: RemitErrors) => setState({ errors }),
    setBanner: (banner?: RemitMessage) => setState({ banner }),
  };
}

export type RemitForm = ReturnType<typeof createRemitForm>;

/** The fields whose choice hangs on another one, and theirs in turn. */
export function dependentsOf(fields: readonly BrelRemitFieldRecord[], name: string): string[] {
  const found = [name];
  for (const parent of found) {
    for (const { field_name: child, depends_on: of } of fields) {
      if (of === parent && !found.includes(child)) found.push(child);
    }
  }
  return found.slice(1);
}
