// Holds the remote configuration of the current context. Loads may overlap: only the one started last changes
// the store, so that an answer for the network that the user has just left never counts. A document that once came
// for a context stays in force there until a newer one comes: without it tokens vanish and fees read as nothing.
import { create } from "zustand";
import { createLatestOnly } from "../async/latestOnly";
import type { ServerConfig, ServerConfigContext } from "./serverConfig";
import { getConfiguration } from "./serverConfigClient";

type ServerConfigState = {
  /** The last document that came for `context`. */
  serverConfig: ServerConfig | null;
  context: ServerConfigContext | null;
  /** How the latest load stands. */
  status: "idle" | "loading" | "ready" | "error";
  /** The load before the latest one has failed. */
  hadFailed: boolean;
  /** Ends with this load, whether or not its answer was used. Never rejects. */
  loadServerConfig(context: ServerConfigContext): Promise<void>;
  /** Ends when the context's document is there; asks again after a failure. Never rejects. */
  ensureServerConfig(context: ServerConfigContext): Promise<void>;
  clearServerConfig(): void;
  setServerConfig(document: ServerConfig): void;
};

const loadTurns = createLatestOnly();
let pending: Promise<void> | undefined;
const documents = new Map<string, ServerConfig>();
const keyOf = ({ networkMode, usePreviewData }: ServerConfigContext) =>
  `${usePreviewData}|${networkMode}`;

const hasFailed = ({ status, hadFailed }: ServerConfigState): boolean =>
  status === "error" || (status === "loading" && hadFailed);

/** There is no document, since it could not be had. That stays so while it is asked for again. */
export const isConfigMissing = (state: ServerConfigState): boolean =>
  state.serverConfig === null && hasFailed(state);

export const useServerConfigStore = create<ServerConfigState>()((set, get) => {
  const isCurrent = (context: ServerConfigContext) => {
    const currentContext = get().context;
    return currentContext !== null && keyOf(currentContext) === keyOf(context);
  };

  const load = async (context: ServerConfigContext, isLatest: () => boolean) => {
    const serverConfig = await getConfiguration(context).catch(() => undefined);
    if (!isLatest()) return;
    pending = undefined;
    if (serverConfig) documents.set(keyOf(context), serverConfig);
    set(serverConfig ? { serverConfig, status: "ready" } : { status: "error" });
  };

  return {
    serverConfig: null,
    context: null,
    status: "idle",
    hadFailed: false,

    loadServerConfig: ({ networkMode, usePreviewData }) => {
      const context = { networkMode, usePreviewData };
      const serverConfig = documents.get(keyOf(context)) ?? null;
      const hadFailed = isCurrent(context) && hasFailed(get());
      const loading = load(context, loadTurns.begin());
      pending = loading;
      set({ context, serverConfig, status: "loading", hadFailed });
      return loading;
    },

    ensureServerConfig: async (context) => {
      if (isCurrent(context)) {
        if (pending) return pending;
        if (get().status === "ready") return;
      }
      return get().loadServerConfig(context);
    },

    clearServerConfig: () => {
      loadTurns.begin();
      pending = undefined;
      documents.clear();
      set({ serverConfig: null, context: null, status: "idle" });
    },

    setServerConfig: (serverConfig) => {
      loadTurns.begin();
      pending = undefined;
      const { context } = get();
      if (context) documents.set(keyOf(context), serverConfig);
      set({ serverConfig, status: "ready" });
    },
  };
});
