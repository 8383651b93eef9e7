import { useNavigation } from "@react-navigation/native";
import { useEffect } from "react";

/** For a screen that was opened from its URL and has nothing to show: goes back to the screen below it. */
export function useLeaveWhen(isEmpty: boolean): void {
  const navigation = useNavigation();
  useEffect(() => {
    if (isEmpty && navigation.canGoBack()) navigation.goBack();
  }, [isEmpty, navigation]);
}
