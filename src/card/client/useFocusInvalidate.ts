import { useIsFocused } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { refreshBrel } from "./cardQueries";

/** When the user returns from another screen, refetches what may have changed. The first time, it's loaded anyway. */
export function useFocusInvalidate(keys: readonly (readonly unknown[])[]): void {
  const isFocused = useIsFocused();
  const wasFocused = useRef(false);
  const refresh = useEffectEvent(() => {
    for (const key of keys) void refreshBrel(...key);
  });
  useEffect(() => {
    if (!isFocused) return;
    if (wasFocused.current) refresh();
    wasFocused.current = true;
  }, [isFocused]);
}
