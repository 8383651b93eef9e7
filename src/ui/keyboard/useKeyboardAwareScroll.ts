/*
 * Scrolls a view just far enough that a field clears the on-screen keyboard. Changes in what the
 * keyboard covers and calls from outside lead to the same delayed measurement, which compares the
 * field's bottom edge with the keyboard's top. The scroll position and the keyboard's top are kept
 * in refs, so the delayed step reads their latest values.
 */
import { useCallback, useEffect, useRef, useState, type RefObject } from "react";
import {
  Dimensions,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type ScrollView,
} from "react-native";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { onScreenKeyboard } from "@/platform/keyboard";
import { focusedInput } from "./focusedInput";
import type { Measurable } from "./focusedInput.types";

/** Gives the keyboard and the page time to settle. */
const SETTLE_DELAY_MS = 160;
const MIN_INPUT_HEIGHT = 40;
const GAP = 32;

/**
 * Keeps the focused field above the on-screen keyboard. Pass `onScroll` to the scroll view, with a
 * `scrollEventThrottle` of 16.
 */
export function useKeyboardAwareScroll(scrollRef: RefObject<Pick<ScrollView, "scrollTo"> | null>) {
  const [keyboardHeight, setKeyboardHeight] = useState(0);
  const keyboardTop = useRef<number>(undefined);
  // `scrollTo` takes an absolute position, so without `onScroll` feeding this, the target would be
  // too small on a page already scrolled.
  const offset = useRef(0);
  const scrolling = useDelayedCall();

  const ensureInputVisible = useCallback(
    (input: Measurable | null | undefined) => {
      if (!input) return;
      scrolling.start(
        () =>
          input.measureInWindow((_x, y, _width, height) => {
            const margin = Math.max(height, MIN_INPUT_HEIGHT) + GAP;
            const limit = (keyboardTop.current ?? Dimensions.get("window").height) - margin;
            if (y + height <= limit) return;
            // With the keyboard's top at 500, a field 50 high at y 480 and an offset of 100, the
            // margin is 82 and the limit 418. The target is 100 + 530 - 418 = 212, which puts the
            // field's bottom at 418.
            const to = Math.max(0, offset.current + y + height - limit);
            scrollRef.current?.scrollTo({ y: to, animated: true });
          }),
        SETTLE_DELAY_MS,
      );
    },
    [scrollRef, scrolling],
  );
  const ensureFocusedInputVisible = useCallback(
    () => ensureInputVisible(focusedInput()),
    [ensureInputVisible],
  );

  useEffect(() => {
    return onScreenKeyboard.onCoverChange((cover) => {
      // Undefined once nothing is covered, and the window's height then serves as the limit.
      keyboardTop.current = cover?.top;
      setKeyboardHeight(cover?.height ?? 0);
      if (cover) ensureFocusedInputVisible();
    });
  }, [ensureFocusedInputVisible]);

  const onScroll = useCallback(({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    offset.current = nativeEvent.contentOffset.y;
  }, []);
  return { keyboardHeight, onScroll, ensureInputVisible, ensureFocusedInputVisible };
}
