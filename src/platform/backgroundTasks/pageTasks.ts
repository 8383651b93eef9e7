// Most browsers have no scheduler that outlives the page. But a hidden page keeps running, with slower timers, so tasks
// run there.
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
      // A failed task runs again at its next interval. Tasks log their own errors.
      await bodies
        .get(name)?.()
        .catch(() => undefined);
      // The task may have registered itself again, which started a new timer.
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
