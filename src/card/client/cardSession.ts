// Who is signed in to the card service. The tokens lie in the secure store and nowhere else; a login counts only for
// the address of the service that gave it, and waits while the user is on another network.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { nonEmptyText, record, type Infer } from "@/base/validation/schemas";
import type { StateStorage } from "@/base/storage/persistedStore";
import { storage } from "@/base/storage/storage";
import { secureStore } from "@/platform/secureStore";

/** One signed-in account of the card service. Each change of its tokens makes another object. */
export type BrelCardSession = {
  /** As typed, without blanks around it. */
  email: string;
  /** The service's address when the user signed in. */
  baseUrl: string;
  accessToken: string;
  refreshToken: string;
};

const TOKENS_KEY = "brelCard.tokens";

const ownerSchema = record({ email: nonEmptyText, baseUrl: nonEmptyText });
export const cardSessionSchema = record({
  email: nonEmptyText,
  baseUrl: nonEmptyText,
  accessToken: nonEmptyText,
  refreshToken: nonEmptyText,
});
type SessionOwner = Infer<typeof ownerSchema>;

const parseJson = (text: string | null): unknown => {
  try {
    return text === null ? undefined : JSON.parse(text);
  } catch {
    return undefined;
  }
};
const isSameOwner = (one: SessionOwner, other: SessionOwner | undefined) =>
  one.email === other?.email && one.baseUrl === other.baseUrl;

/** Failures say nothing of what was to be written. */
const saveTokens = (session: BrelCardSession | undefined): Promise<void> =>
  (session
    ? secureStore.setItem(TOKENS_KEY, JSON.stringify(session))
    : secureStore.removeItem(TOKENS_KEY)
  ).catch(() => console.error("[card] The sign-in lasts for this run only."));

/**
 * Where the card store is saved: the plain storage holds whose login it is, the secure store the tokens. Versions
 * before kept all of it in the plain storage.
 */
export function cardStorage(): StateStorage {
  /** A login whose tokens could not be read in this run: it stays saved. */
  let unread: SessionOwner | undefined;
  let savedSession: string | undefined;

  const writePlain = (name: string, envelope: unknown, session: SessionOwner | undefined) => {
    const { state, ...rest } = fieldsOf(envelope);
    const plain = session && { email: session.email, baseUrl: session.baseUrl };
    return storage.setItem(
      name,
      JSON.stringify({ ...rest, state: { ...fieldsOf(state), session: plain } }),
    );
  };

  return {
    getItem: async (name) => {
      const text = await storage.getItem(name);
      const envelope = parseJson(text);
      const state = fieldsOf(fieldsOf(envelope).state);
      const withSession = (session: BrelCardSession | undefined) =>
        JSON.stringify({ ...fieldsOf(envelope), state: { ...state, session } });

      const older = cardSessionSchema(state.session);
      if (older) {
        await saveTokens(older);
        await writePlain(name, envelope, older);
        return withSession(older);
      }
      const saved = ownerSchema(state.session);
      if (!saved) return text;
      let tokens: string | null;
      try {
        tokens = await secureStore.getItem(TOKENS_KEY);
      } catch {
        unread = saved;
        return withSession(undefined);
      }
      const session = cardSessionSchema(parseJson(tokens));
      if (session && isSameOwner(session, saved)) {
        savedSession = JSON.stringify(session);
        return withSession(session);
      }
      await writePlain(name, envelope, undefined);
      return withSession(undefined);
    },
    setItem: async (name, text) => {
      const envelope = parseJson(text);
      const session = cardSessionSchema(fieldsOf(fieldsOf(envelope).state).session);
      const now = session && JSON.stringify(session);
      if (session) unread = undefined;
      if (now !== savedSession && !unread) {
        await saveTokens(session);
        savedSession = now;
      }
      await writePlain(name, envelope, session ?? unread);
    },
  };
}
