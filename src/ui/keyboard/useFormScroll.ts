import { useRef } from "react";
import type { ScrollView } from "react-native";
import { useKeyboardAwareScroll } from "./useKeyboardAwareScroll";

/** For forms that scroll: pass `formScroll` to the scroll view to keep the focused field in view. */
export function useFormScroll() {
  const ref = useRef<ScrollView>(null);
  const { onScroll, ...keyboard } = useKeyboardAwareScroll(ref);
  const formScroll = {
    ref,
    onScroll,
    scrollEventThrottle: 16,
    keyboardShouldPersistTaps: "handled",
  } as const;
  return { formScroll, ...keyboard };
}
