import { appState } from "../appState";
import { createPageTasks } from "./pageTasks";
import type { BackgroundTasks } from "./types";

export const backgroundTasks = createPageTasks(appState) satisfies BackgroundTasks;
