import { useNavigation } from "@react-navigation/native";
import { useCallback, useEffect, useRef } from "react";

/**
 * Whether the user still sees the part that asks. For answers that come late: the navigator would replace whatever
 * screen is on top by then.
 */
export function useInFront(): () => boolean {
  const navigation = useNavigation();
  const isThere = useRef(false);
  useEffect(() => {
    isThere.current = true;
    return () => {
      isThere.current = false;
    };
  }, []);
  return useCallback(() => isThere.current && navigation.isFocused(), [navigation]);
}
