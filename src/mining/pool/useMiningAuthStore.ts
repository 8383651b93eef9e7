import { fieldsOf } from "@/base/validation/fieldsOf";
import { nonEmptyText } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { miningAuthStorage } from "./miningAuthStorage";

type MiningSession = {
  accessToken: string | null;
  refreshToken: string | null;
  /** As the pool sent it. It's only used to tell logins apart, since each has its own object. */
  user: object | null;
};

export type MiningAuthSession = { accessToken: string; refreshToken: string; user: object };

type Actions = {
  /** Replaces the tokens of the current login. */
  setTokens: (accessToken: string, refreshToken: string) => void;
  setAuth: (session: MiningAuthSession) => void;
  logout: () => void;
};

const SIGNED_OUT: MiningSession = { accessToken: null, refreshToken: null, user: null };

/** The user who is signed in to the mining pool. There's one per installation, whatever accounts the wallet has. */
export const useMiningAuthStore = createPersistedStore<MiningSession & Actions, MiningSession>(
  {
    name: "mining-auth",
    stateStorage: miningAuthStorage,
    saved: ({ accessToken, refreshToken, user }) => ({ accessToken, refreshToken, user }),
    restore: (saved) => {
      const { accessToken, refreshToken, user } = fieldsOf(saved);
      const [access, refresh] = [nonEmptyText(accessToken), nonEmptyText(refreshToken)];
      if (!access || !refresh) return SIGNED_OUT;
      return {
        accessToken: access,
        refreshToken: refresh,
        user: typeof user === "object" ? user : null,
      };
    },
  },
  (set) => ({
    ...SIGNED_OUT,
    setTokens: (accessToken, refreshToken) => set({ accessToken, refreshToken }),
    setAuth: ({ accessToken, refreshToken, user }) =>
      set({ accessToken, refreshToken, user: { ...user } }),
    logout: () => set(SIGNED_OUT),
  }),
);

export const selectIsMiningLoggedIn = ({
  accessToken,
  refreshToken,
}: Pick<MiningSession, "accessToken" | "refreshToken">): boolean => !!accessToken && !!refreshToken;
