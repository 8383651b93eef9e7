import { useIsFocused } from "@react-navigation/native";
import { useDeferredValue } from "react";
import { enableFreeze } from "react-native-screens";
import { ScreenInUse } from "@/ui/navigation/screenUse";
import type { CoveredScreen as Contract } from "./CoveredScreen.types";

// On a phone the native stack does it, once the new screen has slid over the old one.
enableFreeze(true);

export const CoveredScreen: Contract = ({ children }) => {
  const isFocused = useIsFocused();
  const wasDrawn = useDeferredValue(isFocused, false);
  // A screen that is left must hear of it at once: frozen, it would go on asking its services.
  return <ScreenInUse value={isFocused && wasDrawn}>{children}</ScreenInUse>;
};
