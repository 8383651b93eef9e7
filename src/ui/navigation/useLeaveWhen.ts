import { useNavigation } from "@react-navigation/native";
import { useEffect } from "react";

/** For a screen that somebody has reached by its address and that has nothing for him: the one below it takes over. */
export function useLeaveWhen(isEmpty: boolean): void {
  const navigation = useNavigation();
  useEffect(() => {
    if (isEmpty && navigation.canGoBack()) navigation.goBack();
  }, [isEmpty, navigation]);
}
