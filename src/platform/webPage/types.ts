import type { ReactElement, Ref } from "react";

type Shared = {
  /** For screen readers. */
  title: string;
  onLoaded: () => void;
};

/** A page that the app creates and that contains third-party scripts. */
export type OwnPageProps = Shared & {
  /** The complete page. */
  html: string;
  /** The origin that the page has on phones. In the browser it has none, so that it can't access the app. */
  baseOrigin: string;
  /** On phones: whether the page may navigate to this URL. If not, the URL opens outside the app. */
  staysInside: (url: string) => boolean;
};

/** An external page. Pages of the app's own origin are never shown, since they could access the wallet. */
export type ForeignPageProps = Shared & {
  url: string;
  /** In the browser: the permissions of the frame's sandbox. */
  rights: string;
  /**
   * In the browser, a frame doesn't report whether its load succeeded. If the wallet is allowed to read the page, it
   * can be fetched first. The frame then loads the URL that the fetch was redirected to.
   */
  isFetchedFirst?: boolean;
  /** Only used on phones. */
  userAgent?: string;
  /**
   * Called when a load begins: the first one, one started by `reload`, or (on phones or with a bridge) one caused by
   * navigation.
   */
  onLoading?: () => void;
  /** `reason` is for the log. */
  onFailed: (reason?: string) => void;
  /**
   * For a page that communicates with the app. In the browser, the page must include the bridge file, which does the
   * rest.
   */
  bridge?: PageBridge;
  /**
   * On phones: whether the page may navigate to this URL. `isPress` is true if the user followed a link, and undefined
   * on Android, which doesn't report it. In the browser, a page with a bridge doesn't follow links to other origins. It
   * only reports them here, and the result is ignored.
   */
  onNavigationRequest?: (url: string, isPress: boolean | undefined) => boolean;
  ref?: Ref<WebPageHandle>;
};

type PageBridge = {
  /**
   * The page's origin. In the browser, messages from other origins are ignored. On phones, `onMessage` must check the
   * URL.
   */
  origin: string;
  /** On phones, this runs in each page, once before it loads and once after. */
  script: string;
  /** On Android, the URL may be just an origin, such as "https://shop.example". */
  onMessage: (text: string, url: string) => void;
  /** Called when the page has navigated, with or without a load. */
  onNavigate: (url: string) => void;
  /** On phones: called when the process that renders the page has ended. */
  onLost: () => void;
};

export type WebPageHandle = {
  reload(): void;
  /** Sends a message to a page with a bridge: the browser posts `data`, and phones run `script` in the page. */
  submit(message: { data: object; script: string }): void;
};

/** Shows a page that fills its parent and is isolated from the wallet. */
export type WebPage = (props: OwnPageProps | ForeignPageProps) => ReactElement | null;
