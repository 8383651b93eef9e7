import { useRef } from "react";
import type { ScrollView } from "react-native";
import { useKeyboardAwareScroll } from "./useKeyboardAwareScroll";

/** A form that scrolls: `formScroll` goes to its scroll view, which then keeps the field in use in view. */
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
