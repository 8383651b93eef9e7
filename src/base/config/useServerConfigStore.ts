// Holds the remote configuration of the current context. Loads may overlap: only the one started last changes
// the store, so that an answer for the network that the user has just left never counts.
import { create } from "zustand";
import { createLatestOnly } from "../async/latestOnly";
import type { ServerConfig, ServerConfigContext } from "./serverConfig";
import { getConfiguration } from "./serverConfigClient";

type ServerConfigState = {
  /** The document of `context`, once loaded. */
  serverConfig: ServerConfig | null;
  context: ServerConfigContext | null;
  status: "idle" | "loading" | "ready" | "error";
  /** Ends with this load, whether or not its answer was used. Never rejects. */
  loadServerConfig(context: ServerConfigContext): Promise<void>;
  /** Ends when there is a document for the context, or its load has failed. Never rejects. */
  ensureServerConfig(context: ServerConfigContext): Promise<void>;
  clearServerConfig(): void;
  setServerConfig(document: ServerConfig): void;
};

const loads = createLatestOnly();
let pending: Promise<void> | undefined;

export const useServerConfigStore = create<ServerConfigState>()((set, get) => {
  const isCurrent = ({ networkMode, usePreviewData }: ServerConfigContext) => {
    const held = get().context;
    return held?.networkMode === networkMode && held.usePreviewData === usePreviewData;
  };

  const load = async (context: ServerConfigContext, isLatest: () => boolean) => {
    const end = await getConfiguration(context).then(
      (serverConfig) => ({ serverConfig, status: "ready" as const }),
      () => ({ serverConfig: null, status: "error" as const }),
    );
    if (!isLatest()) return;
    pending = undefined;
    set(end);
  };

  return {
    serverConfig: null,
    context: null,
    status: "idle",

    loadServerConfig: ({ networkMode, usePreviewData }) => {
      const context = { networkMode, usePreviewData };
      const serverConfig = isCurrent(context) ? get().serverConfig : null;
      const loading = load(context, loads.begin());
      pending = loading;
      set({ context, serverConfig, status: "loading" });
      return loading;
    },

    ensureServerConfig: async (context) => {
      if (isCurrent(context)) {
        if (pending) return pending;
        if (get().serverConfig) return;
      }
      return get().loadServerConfig(context);
    },

    clearServerConfig: () => {
      loads.begin();
      pending = undefined;
      set({ serverConfig: null, context: null, status: "idle" });
    },

    setServerConfig: (serverConfig) => {
      loads.begin();
      pending = undefined;
      set({ serverConfig, status: "ready" });
    },
  };
});
