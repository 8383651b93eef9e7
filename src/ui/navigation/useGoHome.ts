import { useNavigation } from "@react-navigation/native";

type HomeTab = NonNullable<ReactNavigation.RootParamList["home"]>["screen"];

/** Back to a tab of the home screen, past everything that lies over it. Without a tab, to the one that was open. */
export function useGoHome(): (screen?: HomeTab) => void {
  const navigation = useNavigation();
  // Without `pop` there would be a second home over the screens that the user has left.
  return (screen) => navigation.navigate("home", screen && { screen }, { pop: true });
}
