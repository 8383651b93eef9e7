import { useNavigation } from "@react-navigation/native";
import { useCallback } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";

/**
 * Whether the user still sees the part that asks. For answers that come late: the navigator would replace whatever
 * screen is on top by then.
 */
export function useInFront(): () => boolean {
  const navigation = useNavigation();
  const unmountedRef = useUnmountedRef();
  return useCallback(
    () => !unmountedRef.current && navigation.isFocused(),
    [navigation, unmountedRef],
  );
}
