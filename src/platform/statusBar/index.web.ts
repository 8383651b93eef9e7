import type { StatusBar } from "./types";

function themeColorMeta(): HTMLMetaElement {
  const found = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (found) return found;
  const made = document.createElement("meta");
  made.name = "theme-color";
  document.head.append(made);
  return made;
}

export const statusBar = {
  // Phones use `theme-color` for the bar above the page, and browsers use `colorScheme` for scroll bars and fields.
  setStyle: (content) => {
    // The settings may finish loading after the page is gone, as at the end of a short test.
    if (typeof document === "undefined") return;
    themeColorMeta().content = content === "light" ? "#000000" : "#ffffff";
    document.documentElement.style.colorScheme = content === "light" ? "dark" : "light";
  },
} satisfies StatusBar;
