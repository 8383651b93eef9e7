/** Side of the smallest thing that a finger hits reliably. */
export const TOUCH_SIZE = 44;

/** Corners: what lies inside another surface is rounded less than it. */
export const RADIUS = { control: 8, card: 12, dialog: 16, sheet: 24 };

/** Distance of a screen's content from its sides. */
export const SCREEN_PADDING = 16;

/** In a larger window all pages and sheets keep the width of a large phone and stand in the middle. */
export const PAGE_COLUMN = { width: "100%", maxWidth: 560, alignSelf: "center" } as const;
/** The same, for the steps by which an account or wallet is opened. */
export const STEP_COLUMN = PAGE_COLUMN;
