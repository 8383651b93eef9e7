import type { ComponentType, ReactNode } from "react";

/**
 * Renders screens out of sight where that's possible, so that they can show immediately. Their effects don't run until
 * they're shown.
 */
export type Prerendered = ComponentType<{ isInView: boolean; children: ReactNode }>;
