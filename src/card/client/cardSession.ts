// Who is signed in to the card service. The tokens are saved only in the secure store. A login is valid only for the
// service that issued it, and is kept while the user is on another network.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { nonEmptyText, record, type Infer } from "@/base/validation/schemas";
import type { StateStorage } from "@/base/storage/persistedStore";
import { storage } from "@/base/storage/storage";
import { secureStore } from "@/platform/secureStore";

/** A login at the card service. Whenever its tokens change, it's replaced by a new object. */
export type BrelCardSession = {
  /** As typed, but trimmed. */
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

/** The error isn't logged, since it could contain the tokens. */
const saveTokens = (session: BrelCardSession | undefined): Promise<void> =>
  (session
    ? secureStore.setItem(TOKENS_KEY, JSON.stringify(session))
    : secureStore.removeItem(TOKENS_KEY)
  ).catch(() => console.error("[card] The saved sign-in could not be updated."));

/**
 * Where the card store is saved. The login's tokens go into the secure store, and only its email and service into the
 * plain storage. Older versions kept everything in the plain storage.
 */
export function cardStorage(): StateStorage {
  /**
   * The saved login, if its tokens couldn't be read. It stays saved, so that the app can try again at the next start.
   */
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
