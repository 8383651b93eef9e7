import type { ComponentType, ReactNode } from "react";

/** Screens that stand ready out of sight, and come into view at once. Until then nothing of them runs. */
export type Prerendered = ComponentType<{ isInView: boolean; children: ReactNode }>;
