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
import { stepOver } from "../systemBack/index.web";
import type { ForeignPageProps, OwnPageProps, WebPage as Contract } from "./types";

// Without "allow-same-origin" the page belongs to no origin: it can read neither our storage nor our document.
const RIGHTS = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";
/**
 * Has no script policy, which a page given to the frame as a text would take over from ours. Browsers keep files, and
 * an older one of this name wouldn't answer: what follows the name tells them apart.
 */
const FRAME = "/foreignPage.html?answers";
const ANSWERS_WITHIN_MS = 3000;

const LOOK_FOR_USE_EVERY_MS = 1000;

function useFrameActivity(frame: RefObject<HTMLIFrameElement | null>) {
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
  useFrameActivity(frame);

  const onLoad = ({ currentTarget: { contentWindow } }: SyntheticEvent<HTMLIFrameElement>) => {
    if (isGiven.current) return onLoaded();
    isGiven.current = true;
    // A frame doesn't tell whether it has loaded its file or a page of an error: only the file answers.
    const { port1: answer, port2: toAnswer } = new MessageChannel();
    const missing = setTimeout(
      () => setFailure(new Error(`${FRAME} could not be had`)),
      ANSWERS_WITHIN_MS,
    );
    answer.onmessage = () => clearTimeout(missing);
    // What has no origin can't be named by one.
    contentWindow?.postMessage(html, "*", [toAnswer]);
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
  const answer = await fetch(address, { signal });
  void answer.body?.cancel();
  if (!answer.ok) throw new Error(`The page answered ${answer.status}`);
  place = answer.url;
  check();
  return place;
}

type Document = {
  hasGreeted: boolean;
  timer?: ReturnType<typeof setTimeout>;
  /** Of all documents in this frame, and of those that they have made of themselves without a load. */
  steps: number;
};

const GREETS_WITHIN_MS = 3000;
type FromPage = { norvane?: unknown; text?: unknown; address?: unknown };

/**
 * Hears the bridge file in the page. A frame tells of no error: a document that has loaded and doesn't greet is none of
 * the shop's. Gives what a load's end calls.
 */
function useBridge(
  frame: RefObject<HTMLIFrameElement | null>,
  latest: RefObject<ForeignPageProps>,
  standsAt: RefObject<string>,
  frameKey: string,
): () => void {
  const document = useRef<Document>({ hasGreeted: false, steps: 0 });
  useEffect(() => {
    const state = document.current;
    const hear = ({ source, origin, data }: MessageEvent<FromPage | null>) => {
      const { bridge, mayGoTo, onLoading, onLoaded } = latest.current;
      const isFromPage = bridge && source !== null && source === frame.current?.contentWindow;
      if (!isFromPage || origin !== bridge.origin) return;
      const { norvane: kind, text, address } = data ?? {};
      if (typeof address !== "string" || !URL.canParse(address)) return;
      if (new URL(address).origin !== origin) return;
      if (kind === "greeting" || kind === "address") {
        state.steps += 1;
        standsAt.current = address;
        bridge.onAddress(address);
      }
      if (kind === "greeting") {
        if (state.timer) {
          clearTimeout(state.timer);
          state.timer = undefined;
          onLoaded();
        } else {
          state.hasGreeted = true;
          onLoading?.();
        }
      } else if (kind === "message" && typeof text === "string") {
        bridge.onMessage(text, address);
      } else if (kind === "link" && typeof text === "string") {
        mayGoTo?.(text, true);
      }
    };
    window.addEventListener("message", hear);
    return () => {
      window.removeEventListener("message", hear);
      clearTimeout(state.timer);
    };
  }, [frame, latest, standsAt]);
  useEffect(() => {
    const state = document.current;
    return () => {
      if (state.steps > 1) stepOver();
      state.steps = 0;
    };
  }, [frameKey]);
  return () => {
    const state = document.current;
    clearTimeout(state.timer);
    state.timer = undefined;
    if (state.hasGreeted) {
      state.hasGreeted = false;
      latest.current.onLoaded();
      return;
    }
    state.timer = setTimeout(() => {
      state.timer = undefined;
      latest.current.onFailed("The page has not greeted");
    }, GREETS_WITHIN_MS);
  };
}

function ForeignPage(props: ForeignPageProps) {
  const { title, address, rights, isFetchedFirst, onLoaded, ref } = props;
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });

  /** The page may have gone on from the address that it was opened at, and is loaded again where it stands. */
  const standsAt = useRef(address);
  useEffect(() => {
    standsAt.current = address;
  }, [address]);
  const [load, setLoad] = useState(0);
  const [place, setPlace] = useState<{ load: number; address: string }>();
  const frame = useRef<HTMLIFrameElement>(null);
  useImperativeHandle(
    ref,
    () => ({
      reload: () => setLoad((count) => count + 1),
      submit: ({ data }) => {
        const { bridge } = latest.current;
        const message = { norvane: "submission", detail: data };
        if (bridge) frame.current?.contentWindow?.postMessage(message, bridge.origin);
      },
    }),
    [],
  );
  useEffect(() => {
    const leaving = new AbortController();
    latest.current.onLoading?.();
    placeOf({ ...latest.current, address: standsAt.current }, leaving.signal).then(
      (found) => !leaving.signal.aborted && setPlace({ load, address: found }),
      () => !leaving.signal.aborted && latest.current.onFailed(),
    );
    return () => leaving.abort();
  }, [load, address, isFetchedFirst]);

  useFrameActivity(frame);
  // A new frame for each load: one that is sent elsewhere adds a step to the browser's history.
  const frameKey = `${load} ${place?.address}`;
  const endLoad = useBridge(frame, latest, standsAt, frameKey);
  // A page without a bridge doesn't greet, but each of its loads after the first was a step.
  const loads = useRef(0);
  useEffect(
    () => () => {
      if (loads.current > 1) stepOver();
      loads.current = 0;
    },
    [frameKey],
  );
  const onLoad = () => {
    loads.current += 1;
    onLoaded();
  };
  if (place?.load !== load) return null;
  return (
    <iframe
      key={frameKey}
      ref={frame}
      title={title}
      src={place.address}
      sandbox={rights}
      referrerPolicy="no-referrer"
      onLoad={props.bridge ? endLoad : onLoad}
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
