import { useIsFocused } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { refreshBrel } from "./cardQueries";

/** Asks again for what may have changed while the user was on other screens. The first time it is read anyway. */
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
