import type { ComponentType, ReactNode } from "react";

/** Keeps a screen as it is while another one covers it: mounted, hidden, and not rerendered. */
export type CoveredScreen = ComponentType<{ children: ReactNode; staysLive?: boolean }>;
