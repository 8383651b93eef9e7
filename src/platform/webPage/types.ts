import type { ReactElement } from "react";

export type WebPageProps = {
  /** What a screen reader calls it. */
  title: string;
  /** A whole page that the app has written itself. What its scripts load is somebody else's. */
  html: string;
  /** The origin that the page counts as on the phone. In the browser it has none, so that it can't reach the app. */
  baseOrigin: string;
  /** On the phone: whether the page may go to this address; otherwise it opens outside the app. */
  staysInside: (address: string) => boolean;
  onLoaded: () => void;
};

/** A page of the app's making that holds foreign scripts, kept apart from the wallet. Fills its parent. */
export type WebPage = (props: WebPageProps) => ReactElement;
