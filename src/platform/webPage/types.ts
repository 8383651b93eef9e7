import type { ReactElement, Ref } from "react";

type Shared = {
  /** What a screen reader calls it. */
  title: string;
  onLoaded: () => void;
};

/** A page of the app's making that holds foreign scripts. */
export type OwnPageProps = Shared & {
  /** The whole page. What its scripts load is somebody else's. */
  html: string;
  /** The origin that the page counts as on the phone. In the browser it has none, so that it can't reach the app. */
  baseOrigin: string;
  /** On the phone: whether the page may go to this address; otherwise it opens outside the app. */
  staysInside: (address: string) => boolean;
};

/** Somebody else's page. One of the app's own origin is never shown: it could reach the wallet. */
export type ForeignPageProps = Shared & {
  address: string;
  /** In the browser: the rights of the frame's sandbox. */
  rights: string;
  /**
   * In the browser: a frame doesn't tell how its load has ended. A page that lets the wallet read it is fetched
   * first, and the frame then gets the address at which that has ended.
   */
  isFetchedFirst?: boolean;
  /** On the phone: what the page's server takes the app for. */
  userAgent?: string;
  /** A load begins: at first, after `reload`, and on the phone whenever the page goes elsewhere. */
  onLoading?: () => void;
  /** With words for the log, where there are any. */
  onFailed: (reason?: string) => void;
  /** For a page that speaks with the app. In the browser it has to include the bridge file, which does the rest. */
  bridge?: PageBridge;
  /**
   * On the phone, and in the browser with a bridge: whether a navigation goes on. `isPress` when the user has followed
   * a link; undefined on Android, which doesn't tell.
   */
  mayGoTo?: (address: string, isPress: boolean | undefined) => boolean;
  ref?: Ref<WebPageHandle>;
};

type PageBridge = {
  /** Only pages of this origin are heard, and told anything. */
  origin: string;
  /** On the phone it runs in each document, before and after that has loaded. */
  script: string;
  /** On Android the address may be a bare origin, "https://shop.example". */
  onMessage: (text: string, address: string) => void;
  /** The page has gone elsewhere, with or without a load. */
  onNavigate: (address: string) => void;
  /** On the phone: the process that draws the page has ended. */
  onLost: () => void;
};

export type WebPageHandle = {
  reload(): void;
  /** Tells a page with a bridge something: the browser posts `data`, the phone runs `script` in the page. */
  submit(message: { data: object; script: string }): void;
};

/** Fills its parent, and is kept apart from the wallet. */
export type WebPage = (props: OwnPageProps | ForeignPageProps) => ReactElement | null;
