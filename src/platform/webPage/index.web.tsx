import { useEffect, useRef, useState, type CSSProperties, type SyntheticEvent } from "react";
import type { WebPage as Contract, WebPageProps } from "./types";

// Without "allow-same-origin" the page belongs to no origin: it can read neither our storage nor our document.
const RIGHTS = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";
/** Has no script policy, which a page given to the frame as a text would take over from ours. */
const FRAME = "/foreignPage.html";

const LOOK_FOR_USE_EVERY_MS = 1000;

function Page({ title, html, onLoaded }: WebPageProps) {
  const isGiven = useRef(false);
  const [failure, setFailure] = useState<Error>();
  if (failure) throw failure;

  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => {
    const timer = setInterval(() => {
      // Presses and keys in the page, and in frames within it, reach nobody here. But they make our own window active
      // for a moment, and the app learns of them as of a key that does nothing: it would lock while it is in use.
      if (!navigator.userActivation?.isActive) return;
      frame.current?.dispatchEvent(new KeyboardEvent("keydown", { bubbles: true }));
    }, LOOK_FOR_USE_EVERY_MS);
    return () => clearInterval(timer);
  }, []);

  const onLoad = ({ currentTarget: { contentWindow } }: SyntheticEvent<HTMLIFrameElement>) => {
    if (isGiven.current) return onLoaded();
    isGiven.current = true;
    // What has no origin can't be named by one.
    contentWindow?.postMessage(html, "*");
    // A frame doesn't tell whether it has loaded its file or the browser's page of an error.
    fetch(FRAME, { method: "HEAD" }).catch(setFailure);
  };
  return (
    <iframe
      ref={frame}
      title={title}
      src={FRAME}
      sandbox={RIGHTS}
      // For the page as we wrote it; it loses both when it goes elsewhere.
      allow="camera; microphone"
      onLoad={onLoad}
      style={style}
    />
  );
}

export const WebPage = ((props) => <Page key={props.html} {...props} />) satisfies Contract;

const style: CSSProperties = {
  flex: 1,
  border: 0,
  width: "100%",
  height: "100%",
  // Browsers put a white ground behind a page whose scheme differs from that of the app around it.
  colorScheme: "light",
};
