import { useNavigation } from "@react-navigation/native";

type HomeTab = NonNullable<ReactNavigation.RootParamList["home"]>["screen"];

/**
 * Returns to a tab of the home screen, closing everything above it. Without a tab, it returns to the one that was open.
 */
export function useGoHome(): (screen?: HomeTab) => void {
  const navigation = useNavigation();
  // Without `pop`, a second home screen would open on top of the screens that the user has left.
  return (screen) => navigation.navigate("home", screen && { screen }, { pop: true });
}
