import { useEffect, useState, type ComponentType } from "react";
import { StyleSheet, View } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { ErrorBoundary } from "./ErrorBoundary";
import { LoadingIndicator } from "../loading/LoadingIndicator";

/**
 * A screen whose code is loaded when it's first shown:
 * `lazyScreen(async () => (await import("./Send")).Send)`.
 * If loading fails, the user can retry. `preload` loads the code in advance.
 *
 * React's own `lazy` would show the spinner for a third of a second, however quickly the code loads.
 */
export function lazyScreen<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  type State = { Part?: ComponentType<Props>; failure?: Error };
  let loaded: ComponentType<Props> | undefined;
  const loadScreen = async () => (loaded ??= await load());

  function LazyScreen(props: Props) {
    const [{ Part, failure }, setState] = useState<State>(() => ({ Part: loaded }));
    const isWanted = !Part && !failure;
    useEffect(() => {
      if (!isWanted) return undefined;
      let isShown = true;
      const show = (next: State) => isShown && setState(next);
      loadScreen().then(
        (part) => show({ Part: part }),
        (reason: Error) => show({ failure: reason }),
      );
      return () => {
        isShown = false;
      };
    }, [isWanted]);
    return (
      <ErrorBoundary onRetry={() => setState({ Part: loaded })}>
        {failure ? <Failed failure={failure} /> : Part ? <Part {...props} /> : <Loading />}
      </ErrorBoundary>
    );
  }
  const tryToFetch = (): Promise<unknown> => loadScreen().catch(() => undefined);
  return Object.assign(LazyScreen, {
    preload: () => void tryToFetch(),
    /** Like `preload`, but resolves once the code has loaded or failed to load. */
    tryToFetch,
  });
}

function Failed({ failure }: { failure: Error }): never {
  throw failure;
}

const Loading = () => (
  <View style={styles.loading}>
    <LoadingIndicator size="small" color={AppColors.primary} />
  </View>
);

const styles = StyleSheet.create({
  loading: { flex: 1, alignItems: "center", justifyContent: "center" },
});
