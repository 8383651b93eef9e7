// By itself: the app says what the task does before any other code is loaded.
export const BACKGROUND_CONSOLIDATION_TASK = "nvt-auto-consolidation";
