// In a file of its own, because the app defines the task before it loads any other code.
export const BACKGROUND_CONSOLIDATION_TASK = "nvt-auto-consolidation";
