// Who is signed in to the card service. The tokens lie in the secure store and nowhere else; a login counts only for
// the address of the service that gave it, and waits while the user is on another network.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { filledText, record, type ReadBy } from "@/base/answers/readers";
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

const TOKENS = "brelCard.tokens";

const owner = record({ email: filledText, baseUrl: filledText });
export const cardSession = record({
  email: filledText,
  baseUrl: filledText,
  accessToken: filledText,
  refreshToken: filledText,
});
type Owner = ReadBy<typeof owner>;

const parsed = (text: string | null): unknown => {
  try {
    return text === null ? undefined : JSON.parse(text);
  } catch {
    return undefined;
  }
};
const isOwner = (one: Owner, other: Owner | undefined) =>
  one.email === other?.email && one.baseUrl === other.baseUrl;

/** Failures say nothing of what was to be written. */
const keepTokens = (session: BrelCardSession | undefined): Promise<void> =>
  (session
    ? secureStore.setItem(TOKENS, JSON.stringify(session))
    : secureStore.removeItem(TOKENS)
  ).catch(() => console.error("[card] The sign-in lasts for this run only."));

/**
 * Where the card store is saved: the plain storage holds whose login it is, the secure store the tokens. Versions
 * before kept all of it in the plain storage.
 */
export function cardStorage(): StateStorage {
  /** A login whose tokens could not be read in this run: it stays saved. */
  let unread: Owner | undefined;
  let kept: string | undefined;

  const writePlain = (name: string, envelope: unknown, session: Owner | undefined) => {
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
      const envelope = parsed(text);
      const state = fieldsOf(fieldsOf(envelope).state);
      const withSession = (session: BrelCardSession | undefined) =>
        JSON.stringify({ ...fieldsOf(envelope), state: { ...state, session } });

      const older = cardSession(state.session);
      if (older) {
        await keepTokens(older);
        await writePlain(name, envelope, older);
        return withSession(older);
      }
      const saved = owner(state.session);
      if (!saved) return text;
      let tokens: string | null;
      try {
        tokens = await secureStore.getItem(TOKENS);
      } catch {
        unread = saved;
        return withSession(undefined);
      }
      const session = cardSession(parsed(tokens));
      if (session && isOwner(session, saved)) {
        kept = JSON.stringify(session);
        return withSession(session);
      }
      await writePlain(name, envelope, undefined);
      return withSession(undefined);
    },
    setItem: async (name, text) => {
      const envelope = parsed(text);
      const session = cardSession(fieldsOf(fieldsOf(envelope).state).session);
      const now = session && JSON.stringify(session);
      if (session) unread = undefined;
      if (now !== kept && !unread) {
        await keepTokens(session);
        kept = now;
      }
      await writePlain(name, envelope, session ?? unread);
    },
  };
}
