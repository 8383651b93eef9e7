import { useNavigation } from "@react-navigation/native";
import { useCallback } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";

/**
 * Whether the user still sees the calling component. Check this when a slow response arrives: navigating then could
 * replace whatever other screen is on top.
 */
export function useInFront(): () => boolean {
  const navigation = useNavigation();
  const unmountedRef = useUnmountedRef();
  return useCallback(
    () => !unmountedRef.current && navigation.isFocused(),
    [navigation, unmountedRef],
  );
}
