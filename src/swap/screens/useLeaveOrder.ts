import { StackActions, useNavigation } from "@react-navigation/native";

/** For "Done": goes back to the swap history if the order was opened from there, otherwise to the first screen. */
export function useLeaveOrder(returnTo: string | undefined): () => void {
  const navigation = useNavigation();
  return () => {
    if (returnTo === "history" && navigation.canGoBack()) navigation.goBack();
    else navigation.dispatch(StackActions.popToTop());
  };
}
