import { useIsFocused } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { refreshBrel } from "./cardQueries";

/**
 * Refetches what may have changed when the user returns from another screen. On the first visit, the data is loaded
 * anyway.
 */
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
