import type { ForeignPageProps } from "./types";

type LoadCallbacks = Pick<ForeignPageProps, "onLoading" | "onLoaded" | "onFailed">;
type Event<Detail> = { nativeEvent: Detail };

/**
 * Works out a page's loads from the events of Android's web view. After a failed load, and when a script changes the
 * page's URL, the web view reports a start without an end.
 */
export function trackLoads() {
  /** A start was reported, but no end yet. */
  let isLoading = false;
  /** The URL for which the server returned an error. The start and end of that load are reported afterward. */
  let failedUrl: string | undefined;
  return {
    /** Call this when the app starts a load, so that leftover progress events of the previous one don't end it. */
    begin: () => {
      isLoading = false;
      failedUrl = undefined;
    },
    events: ({ onLoading, onLoaded, onFailed }: LoadCallbacks) => {
      const end = () => {
        isLoading = false;
        onLoaded();
      };
      const fail = (reason: object) => {
        isLoading = false;
        onFailed(JSON.stringify(reason));
      };
      return {
        onLoadStart: ({
          nativeEvent: { url, loading },
        }: Event<{ url: string; loading: boolean }>) => {
          if (!loading || url === failedUrl) return;
          isLoading = true;
          failedUrl = undefined;
          onLoading?.();
        },
        // A failed load reports its end first, and then its failure.
        onLoad: ({ nativeEvent: { url } }: Event<{ url: string }>) => {
          if (url !== failedUrl) end();
        },
        // When a script changes the URL, it can briefly look like a load. In that case, only the progress shows that it
        // has ended.
        onLoadProgress: ({ nativeEvent: { progress } }: Event<{ progress: number }>) => {
          if (isLoading && progress === 1) end();
        },
        onError: ({ nativeEvent }: Event<object>) => fail(nativeEvent),
        onHttpError: ({ nativeEvent }: Event<{ url: string }>) => {
          failedUrl = nativeEvent.url;
          fail(nativeEvent);
        },
      };
    },
  };
}
