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
  // Phones colour the bar over the page by the first, browsers their scroll bars and fields by the second.
  setStyle: (content) => {
    // The settings may finish loading when their page is gone already, as at the end of a short test.
    if (typeof document === "undefined") return;
    themeColorMeta().content = content === "light" ? "#000000" : "#ffffff";
    document.documentElement.style.colorScheme = content === "light" ? "dark" : "light";
  },
} satisfies StatusBar;
