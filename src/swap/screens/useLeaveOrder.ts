import { StackActions, useNavigation } from "@react-navigation/native";

/** "Done": back to the history of swaps where that is below, else past everything. */
export function useLeaveOrder(returnTo: string | undefined): () => void {
  const navigation = useNavigation();
  return () => {
    if (returnTo === "history" && navigation.canGoBack()) navigation.goBack();
    else navigation.dispatch(StackActions.popToTop());
  };
}
