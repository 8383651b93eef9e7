import { lazy, Suspense, useReducer, useState, type ComponentType } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { AppColors } from "@/app/base/theme/palette";
import { PartBoundary } from "./PartBoundary";

/**
 * A screen whose code is fetched when it is first shown:
 * `loadedOnFirstUse(async () => (await import("./Send")).Send)`.
 * A fetch that fails offers to try again. `preload` fetches it ahead.
 */
export function loadedOnFirstUse<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  let loaded: ComponentType<Props> | undefined;
  const fetchPart = async () => {
    loaded = await load();
    return { default: loaded };
  };
  let Part = lazy(fetchPart);
  function LoadedOnFirstUse(props: Props) {
    // React would show the spinner even for a part that is there, and keep it for a third of a second.
    const [Ready] = useState(() => loaded);
    const [, drawAgain] = useReducer((times: number) => times + 1, 0);
    // React keeps a failed fetch for ever: another try needs another lazy component.
    const startAgain = () => {
      Part = lazy(fetchPart);
      drawAgain();
    };
    return (
      <PartBoundary onRetry={startAgain}>
        <Suspense fallback={<Loading />}>
          {Ready ? <Ready {...props} /> : <Part {...props} />}
        </Suspense>
      </PartBoundary>
    );
  }
  return Object.assign(LoadedOnFirstUse, {
    preload: () => void fetchPart().catch(() => undefined),
  });
}

const Loading = () => (
  <View style={styles.loading}>
    <ActivityIndicator color={AppColors.primary} />
  </View>
);

const styles = StyleSheet.create({
  loading: { flex: 1, alignItems: "center", justifyContent: "center" },
});
