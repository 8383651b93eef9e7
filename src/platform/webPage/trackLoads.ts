import type { ForeignPageProps } from "./types";

type LoadCallbacks = Pick<ForeignPageProps, "onLoading" | "onLoaded" | "onFailed">;
type Event<Detail> = { nativeEvent: Detail };

/**
 * Finds a page's loads in what Android's web view tells. It tells of a start, too, whenever a script changes the page's
 * address, and after a load that has failed: no end follows those.
 */
export function trackLoads() {
  /** A start was told, and no end yet. */
  let isLoading = false;
  /** The address that the server has answered with an error. The start and the end of that load are told afterwards. */
  let failedUrl: string | undefined;
  return {
    /** The app itself orders a load. What the one before still tells of its progress doesn't end it. */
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
        // A failed load tells of its end first, and then of its failure.
        onLoad: ({ nativeEvent: { url } }: Event<{ url: string }>) => {
          if (url !== failedUrl) end();
        },
        // For a moment a script's change looks like a load. Then nothing else tells of an end.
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
