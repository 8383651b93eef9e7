import {
  type CSSProperties,
  type RefObject,
  type SyntheticEvent,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from "react";
import { appOrigin } from "../appOrigin";
import { isWebAddress } from "../browser/openWindow";
import type { ForeignPageProps, OwnPageProps, WebPage as Contract } from "./types";

// Without "allow-same-origin" the page belongs to no origin: it can read neither our storage nor our document.
const RIGHTS = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";
/** Has no script policy, which a page given to the frame as a text would take over from ours. */
const FRAME = "/foreignPage.html";

const LOOK_FOR_USE_EVERY_MS = 1000;

function useUseOf(frame: RefObject<HTMLIFrameElement | null>) {
  useEffect(() => {
    const timer = setInterval(() => {
      // Presses and keys in the page, and in frames within it, reach nobody here. But they make our own window active
      // for a moment, and the app learns of them as of a key that does nothing: it would lock while it is in use.
      if (!navigator.userActivation?.isActive) return;
      frame.current?.dispatchEvent(new KeyboardEvent("keydown", { bubbles: true }));
    }, LOOK_FOR_USE_EVERY_MS);
    return () => clearInterval(timer);
  }, [frame]);
}

function OwnPage({ title, html, onLoaded }: OwnPageProps) {
  const isGiven = useRef(false);
  const [failure, setFailure] = useState<Error>();
  if (failure) throw failure;

  const frame = useRef<HTMLIFrameElement>(null);
  useUseOf(frame);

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

/** The address that the frame gets. Fails where there is nothing to show. */
async function placeOf({ address, isFetchedFirst }: ForeignPageProps, signal: AbortSignal) {
  let place = address;
  const check = () => {
    if (!isWebAddress(place) || new URL(place).origin === appOrigin) {
      throw new Error("No page of somebody else's");
    }
  };
  if (!isFetchedFirst) {
    check();
    return place;
  }
  const answer = await fetch(address, { credentials: "omit", signal });
  void answer.body?.cancel();
  if (!answer.ok) throw new Error(`The page answered ${answer.status}`);
  place = answer.url;
  check();
  return place;
}

function ForeignPage(props: ForeignPageProps) {
  const { title, address, rights, isFetchedFirst, onLoaded, ref } = props;
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });

  const [load, setLoad] = useState(0);
  const [place, setPlace] = useState<{ load: number; address: string }>();
  useImperativeHandle(ref, () => ({ reload: () => setLoad((count) => count + 1) }), []);
  useEffect(() => {
    const leaving = new AbortController();
    latest.current.onLoading?.();
    placeOf(latest.current, leaving.signal).then(
      (found) => !leaving.signal.aborted && setPlace({ load, address: found }),
      () => !leaving.signal.aborted && latest.current.onFailed(),
    );
    return () => leaving.abort();
  }, [load, address, isFetchedFirst]);

  const frame = useRef<HTMLIFrameElement>(null);
  useUseOf(frame);
  if (place?.load !== load) return null;
  return (
    <iframe
      // A new frame for each load: one that is sent elsewhere adds a step to the browser's history.
      key={`${load} ${place.address}`}
      ref={frame}
      title={title}
      src={place.address}
      sandbox={rights}
      referrerPolicy="no-referrer"
      onLoad={onLoaded}
      style={style}
    />
  );
}

export const WebPage = ((props) =>
  "html" in props ? (
    <OwnPage key={props.html} {...props} />
  ) : (
    <ForeignPage {...props} />
  )) satisfies Contract;

const style: CSSProperties = {
  flex: 1,
  border: 0,
  width: "100%",
  height: "100%",
  // Browsers put a white ground behind a page whose scheme differs from that of the app around it.
  colorScheme: "light",
};
