import {
  BackgroundTaskResult,
  BackgroundTaskStatus,
  getStatusAsync,
  registerTaskAsync,
  unregisterTaskAsync,
} from "expo-background-task";
import { defineTask, getTaskOptionsAsync, isTaskRegisteredAsync } from "expo-task-manager";
import type { BackgroundTasks } from "./types";

export const backgroundTasks = {
  define: (name, body) =>
    defineTask(name, () =>
      body().then(
        () => BackgroundTaskResult.Success,
        () => BackgroundTaskResult.Failed,
      ),
    ),
  isAvailable: async () => (await getStatusAsync()) === BackgroundTaskStatus.Available,
  register: registerTaskAsync,
  unregister: unregisterTaskAsync,
  isRegistered: isTaskRegisteredAsync,
  options: async (name) =>
    (await isTaskRegisteredAsync(name)) ? getTaskOptionsAsync(name) : undefined,
} satisfies BackgroundTasks;
