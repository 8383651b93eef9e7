import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";

/** The content style of the card's scrolling pages. */
export const pageContent = { ...PAGE_COLUMN, gap: 16, padding: SCREEN_PADDING } as const;
