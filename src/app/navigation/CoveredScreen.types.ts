import type { ComponentType, ReactNode } from "react";

/** Keeps a screen as it is while another one covers it: mounted, out of sight, and not drawn again. */
export type CoveredScreen = ComponentType<{ children: ReactNode; staysLive?: boolean }>;
