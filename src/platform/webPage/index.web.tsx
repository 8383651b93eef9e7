import type { CSSProperties } from "react";
import type { WebPage as Contract, WebPageProps } from "./types";

// Without "allow-same-origin" the page belongs to no origin: it can read neither our storage nor our document.
const RIGHTS = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";

const Page = ({ title, html, onLoaded }: WebPageProps) => (
  <iframe
    title={title}
    srcDoc={html}
    sandbox={RIGHTS}
    // For the page as we wrote it; it loses both when it goes elsewhere.
    allow="camera; microphone"
    referrerPolicy="no-referrer"
    onLoad={onLoaded}
    style={style}
  />
);

export const WebPage = Page satisfies Contract;

const style: CSSProperties = {
  flex: 1,
  border: 0,
  width: "100%",
  height: "100%",
  // Browsers put a white ground behind a page whose scheme differs from that of the app around it.
  colorScheme: "light",
};
