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
import { isWebUrl } from "../browser/openWindow";
import { addHistoryStep } from "../systemBack/index.web";
import type { ForeignPageProps, OwnPageProps, WebPage as Contract } from "./types";

// Without "allow-same-origin" the page belongs to no origin: it can read neither our storage nor our document.
const SANDBOX_RIGHTS = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";
/**
 * Has no script policy, which a page given to the frame as a text would take over from ours. Browsers keep files, and
 * an older one of this name wouldn't answer: what follows the name tells them apart.
 */
const FRAME = "/foreignPage.html?answers";
const RESPONSE_TIMEOUT_MS = 3000;

const ACTIVITY_CHECK_INTERVAL_MS = 1000;

function useFrameActivity(frame: RefObject<HTMLIFrameElement | null>) {
  useEffect(() => {
    const timer = setInterval(() => {
      // Presses and keys in the page, and in frames within it, reach nobody here. But they make our own window active
      // for a moment, and the app learns of them as of a key that does nothing: it would lock while it is in use.
      if (!navigator.userActivation?.isActive) return;
      frame.current?.dispatchEvent(new KeyboardEvent("keydown", { bubbles: true }));
    }, ACTIVITY_CHECK_INTERVAL_MS);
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
    const { port1: responsePort, port2: framePort } = new MessageChannel();
    const timeout = setTimeout(
      () => setFailure(new Error(`${FRAME} could not be had`)),
      RESPONSE_TIMEOUT_MS,
    );
    responsePort.onmessage = () => clearTimeout(timeout);
    // What has no origin can't be named by one.
    contentWindow?.postMessage(html, "*", [framePort]);
  };
  return (
    <iframe
      ref={frame}
      title={title}
      src={FRAME}
      sandbox={SANDBOX_RIGHTS}
      // For the page as we wrote it; it loses both when it goes elsewhere.
      allow="camera; microphone"
      onLoad={onLoad}
      style={style}
    />
  );
}

/** The address that the frame gets. Fails where there is nothing to show. */
async function resolveUrl({ address, isFetchedFirst }: ForeignPageProps, signal: AbortSignal) {
  let resolvedUrl = address;
  const check = () => {
    if (!isWebUrl(resolvedUrl) || new URL(resolvedUrl).origin === appOrigin) {
      throw new Error("No page of somebody else's");
    }
  };
  if (!isFetchedFirst) {
    check();
    return resolvedUrl;
  }
  const response = await fetch(address, { signal });
  void response.body?.cancel();
  if (!response.ok) throw new Error(`The page answered ${response.status}`);
  resolvedUrl = response.url;
  check();
  return resolvedUrl;
}

type Document = {
  hasGreeted: boolean;
  timer?: ReturnType<typeof setTimeout>;
  /** Of all documents in this frame, and of those that they have made of themselves without a load. */
  steps: number;
};

const GREETING_TIMEOUT_MS = 3000;
type FromPage = { norvane?: unknown; text?: unknown; address?: unknown };

/**
 * Hears the bridge file in the page. A frame tells of no error: a document that has loaded and doesn't greet is none of
 * the shop's. Gives what a load's end calls.
 */
function useBridge(
  frame: RefObject<HTMLIFrameElement | null>,
  latest: RefObject<ForeignPageProps>,
  currentUrl: RefObject<string>,
  frameKey: string,
): () => void {
  const document = useRef<Document>({ hasGreeted: false, steps: 0 });
  useEffect(() => {
    const state = document.current;
    const handleMessage = ({ source, origin, data }: MessageEvent<FromPage | null>) => {
      const { bridge, mayGoTo, onLoading, onLoaded } = latest.current;
      const isFromPage = bridge && source !== null && source === frame.current?.contentWindow;
      if (!isFromPage || origin !== bridge.origin) return;
      const { norvane: kind, text, address } = data ?? {};
      if (typeof address !== "string" || !URL.canParse(address)) return;
      if (new URL(address).origin !== origin) return;
      if (kind === "greeting" || kind === "address") {
        state.steps += 1;
        currentUrl.current = address;
        bridge.onNavigate(address);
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
    window.addEventListener("message", handleMessage);
    return () => {
      window.removeEventListener("message", handleMessage);
      clearTimeout(state.timer);
    };
  }, [frame, latest, currentUrl]);
  useEffect(() => {
    const state = document.current;
    return () => {
      if (state.steps > 1) addHistoryStep();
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
    }, GREETING_TIMEOUT_MS);
  };
}

function ForeignPage(props: ForeignPageProps) {
  const { title, address, rights, isFetchedFirst, onLoaded, ref } = props;
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });

  /** The page may have gone on from the address that it was opened at, and is loaded again where it stands. */
  const currentUrl = useRef(address);
  useEffect(() => {
    currentUrl.current = address;
  }, [address]);
  const [load, setLoad] = useState(0);
  const [loadedPage, setLoadedPage] = useState<{ load: number; address: string }>();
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
    resolveUrl({ ...latest.current, address: currentUrl.current }, leaving.signal).then(
      (found) => !leaving.signal.aborted && setLoadedPage({ load, address: found }),
      () => !leaving.signal.aborted && latest.current.onFailed(),
    );
    return () => leaving.abort();
  }, [load, address, isFetchedFirst]);

  useFrameActivity(frame);
  // A new frame for each load: one that is sent elsewhere adds a step to the browser's history.
  const frameKey = `${load} ${loadedPage?.address}`;
  const endLoad = useBridge(frame, latest, currentUrl, frameKey);
  // A page without a bridge doesn't greet, but each of its loads after the first was a step.
  const loads = useRef(0);
  useEffect(
    () => () => {
      if (loads.current > 1) addHistoryStep();
      loads.current = 0;
    },
    [frameKey],
  );
  const onLoad = () => {
    loads.current += 1;
    onLoaded();
  };
  if (loadedPage?.load !== load) return null;
  return (
    <iframe
      key={frameKey}
      ref={frame}
      title={title}
      src={loadedPage.address}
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
