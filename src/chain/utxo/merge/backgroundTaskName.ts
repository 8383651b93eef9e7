// In a file of its own, because the app defines the task before the wallet's own code loads.
export const BACKGROUND_CONSOLIDATION_TASK = "nvt-auto-consolidation";
