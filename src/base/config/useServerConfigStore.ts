// Holds the remote configuration of the current context. Loads may overlap, but only the latest one changes the store,
// so that a response for the previous network is ignored. A configuration stays in use in its context until a newer one
// arrives. Without it, tokens would disappear, and fees would be missing.
import { create } from "zustand";
import { createLatestOnly } from "../async/latestOnly";
import type { ServerConfig, ServerConfigContext } from "./serverConfig";
import { getConfiguration } from "./serverConfigClient";

type ServerConfigState = {
  /** The last configuration received for `context`. */
  serverConfig: ServerConfig | null;
  context: ServerConfigContext | null;
  /** The state of the latest load. */
  status: "idle" | "loading" | "ready" | "error";
  /** The latest load is a retry after a failed one for the same context. */
  hadFailed: boolean;
  /** Resolves when this load has ended, whether or not its response was used. Never rejects. */
  loadServerConfig(context: ServerConfigContext): Promise<void>;
  /**
   * Resolves once the context's configuration has been loaded, or has failed to load. Tries again after a failure.
   * Never rejects.
   */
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

/** There's no configuration, because it couldn't be loaded. This stays true during a retry. */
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
