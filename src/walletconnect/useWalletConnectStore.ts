import { create } from "zustand";
import type { Session, SessionProposal, SessionRequest } from "./kit/events";

type State = {
  /** A client is running. */
  isInitialized: boolean;
  /** A newer proposal replaces it. */
  pendingProposal: SessionProposal | null;
  /**
   * The oldest request that is waiting for the user. Newer ones queue up behind it, so that nothing replaces what the
   * user is reading.
   */
  pendingRequest: SessionRequest | null;
  laterRequests: readonly SessionRequest[];
  activeSessions: readonly Session[];
};

type Actions = {
  setInitialized: (isInitialized: boolean) => void;
  setPendingProposal: (proposal: SessionProposal | null) => void;
  /** Does nothing if a newer proposal has already replaced the one with this ID. */
  dropProposal: (id: number) => void;
  addRequest: (request: SessionRequest) => void;
  dropRequests: (isGone: (request: SessionRequest) => boolean) => void;
  setActiveSessions: (sessions: readonly Session[]) => void;
};

const queued = ([first, ...later]: readonly SessionRequest[]) => ({
  pendingRequest: first ?? null,
  laterRequests: later,
});

export const allRequests = ({ pendingRequest, laterRequests }: State): SessionRequest[] =>
  pendingRequest ? [pendingRequest, ...laterRequests] : [];

/**
 * The DApps' sessions, and what DApps are asking the user right now. Nothing is saved here, since the kit keeps
 * sessions and requests across restarts.
 */
export const useWalletConnectStore = create<State & Actions>()((set) => ({
  isInitialized: false,
  pendingProposal: null,
  pendingRequest: null,
  laterRequests: [],
  activeSessions: [],
  setInitialized: (isInitialized) => set({ isInitialized }),
  setPendingProposal: (pendingProposal) => set({ pendingProposal }),
  dropProposal: (id) =>
    set((state) => (state.pendingProposal?.id === id ? { pendingProposal: null } : state)),
  addRequest: (request) =>
    set((state) => {
      const all = allRequests(state);
      return all.some(({ id }) => id === request.id) ? state : queued([...all, request]);
    }),
  dropRequests: (isGone) =>
    set((state) => {
      const all = allRequests(state);
      const rest = all.filter((request) => !isGone(request));
      return rest.length === all.length ? state : queued(rest);
    }),
  setActiveSessions: (activeSessions) => set({ activeSessions }),
}));
