/** The pool has ended the session, and the user has not asked for it. */
export const MINING_SESSION_EXPIRED = "mining/session-expired";

type Name = typeof MINING_SESSION_EXPIRED;
const listeners = new Map<Name, Set<() => void>>();

export const miningEvents = {
  emit: (name: Name) => listeners.get(name)?.forEach((listener) => listener()),
  /** Gives what ends it. */
  on: (name: Name, listener: () => void) => {
    const all = listeners.get(name) ?? new Set();
    listeners.set(name, all.add(listener));
    return () => void all.delete(listener);
  },
};
