// What the user has filled in so far. Each field subscribes only to what it shows, so a key press doesn't render the
// whole form.
import { createStore } from "zustand/vanilla";
import type { BrelRemitFieldRecord } from "../../client/remitCalls";
import type { RemitValues } from "./remitFields";
import type { RemitErrors, RemitMessage } from "./remitMessage";

type State = {
  values: RemitValues;
  errors: RemitErrors;
  banner?: RemitMessage;
  /** Names of the fields that the user has changed. Only values from a different source reset this. */
  changed: ReadonlySet<string>;
  /** The `source` of the last values from the service. */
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
    /** For changes by the user. */
    setValue: (name: string, value: string) =>
      setState(({ values, errors, changed }) => ({
        values: { ...values, [name]: value },
        errors: name in errors ? without(errors, name) : errors,
        banner: undefined,
        changed: changed.has(name) ? changed : new Set([...changed, name]),
      })),
    /**
     * Fills in the service's values. `source` identifies the record or choice that they belong to. Values from a
     * different source than last time replace everything in the form. Otherwise, fields that the user has changed stay
     * as they are, even on the first call, since users can start typing before the values arrive. Returns whether
     * anything in the form changed.
     */
    fill: (source: string, fresh: RemitValues | undefined): boolean => {
      const { values, changed, filledFor } = getState();
      const isOther = filledFor !== undefined && filledFor !== source;
      if (!fresh) {
        // If the user returns to the previous source, its values must replace everything as well.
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

/** The fields that depend on this one, directly or indirectly. */
export function dependentsOf(fields: readonly BrelRemitFieldRecord[], name: string): string[] {
  const found = [name];
  for (const parent of found) {
    for (const { field_name: child, depends_on: of } of fields) {
      if (of === parent && !found.includes(child)) found.push(child);
    }
  }
  return found.slice(1);
}
