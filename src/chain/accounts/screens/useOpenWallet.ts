import { useNavigation } from "@react-navigation/native";
import { useCallback } from "react";

/** Opens the wallet, with no screen to go back to. */
export function useOpenWallet(): () => void {
  const navigation = useNavigation();
  return useCallback(
    () => navigation.reset({ index: 0, routes: [{ name: "home", params: { screen: "wallet" } }] }),
    [navigation],
  );
}
