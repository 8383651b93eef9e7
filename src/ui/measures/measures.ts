/** The side of the smallest area that a finger can hit reliably. */
export const TOUCH_SIZE = 44;

/** Corner radii. A surface inside another one has the smaller radius. */
export const RADIUS = { control: 8, card: 12, dialog: 16, sheet: 24 };

/** Space between a screen's content and its sides. */
export const SCREEN_PADDING = 16;

/** In larger windows, pages and sheets keep this width and are centered. */
export const PAGE_COLUMN = { width: "100%", maxWidth: 560, alignSelf: "center" } as const;
/** Mainly for the steps of setting up an account or wallet. */
export const STEP_COLUMN = PAGE_COLUMN;
