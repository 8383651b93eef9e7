/** The session was ended by the pool, not by the user. */
export const MINING_SESSION_EXPIRED = "mining/session-expired";

type Name = typeof MINING_SESSION_EXPIRED;
const listeners = new Map<Name, Set<() => void>>();

export const miningEvents = {
  emit: (name: Name) => listeners.get(name)?.forEach((listener) => listener()),
  /** Returns a function that removes the listener. */
  on: (name: Name, listener: () => void) => {
    const all = listeners.get(name) ?? new Set();
    listeners.set(name, all.add(listener));
    return () => void all.delete(listener);
  },
};
