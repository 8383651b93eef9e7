// A browser has no scheduler that outlives the page. But a hidden page goes on running, if with slow timers: its
// tasks run there, and end with it.
import type { AppState } from "../appState/types";
import type { BackgroundTaskOptions, BackgroundTasks } from "./types";

type Registered = { options: BackgroundTaskOptions; timer?: ReturnType<typeof setTimeout> };

export function createPageTasks({ current, onChange }: AppState): BackgroundTasks {
  const bodies = new Map<string, () => Promise<void>>();
  const registered = new Map<string, Registered>();

  const stop = (name: string) => clearTimeout(registered.get(name)?.timer);

  const plan = (name: string) => {
    stop(name);
    const task = registered.get(name);
    if (!task || current() === "active") return;
    const runAndPlan = async () => {
      // A task that fails is tried again like any other; what went wrong is in its own log.
      await bodies
        .get(name)?.()
        .catch(() => undefined);
      // Its body may have registered it anew, with a timer of its own.
      if (registered.get(name) === task) plan(name);
    };
    task.timer = setTimeout(() => void runAndPlan(), task.options.minimumInterval * 60_000);
  };

  onChange(() => {
    for (const name of registered.keys()) plan(name);
  });

  return {
    define: (name, body) => void bodies.set(name, body),
    isAvailable: async () => true,
    register: async (name, options) => {
      stop(name);
      registered.set(name, { options });
      plan(name);
    },
    unregister: async (name) => {
      stop(name);
      registered.delete(name);
    },
    isRegistered: async (name) => registered.has(name),
    options: async (name) => registered.get(name)?.options,
  };
}
