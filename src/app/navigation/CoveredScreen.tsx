import { useIsFocused } from "@react-navigation/native";
import { useDeferredValue } from "react";
import { enableFreeze } from "react-native-screens";
import { ScreenInUse } from "@/ui/navigation/screenUse";
import type { CoveredScreen as Contract } from "./CoveredScreen.types";

// On a phone, the native stack freezes the old screen once the new one has slid over it.
enableFreeze(true);

export const CoveredScreen: Contract = ({ children }) => {
  const isFocused = useIsFocused();
  const wasDrawn = useDeferredValue(isFocused, false);
  // A screen must find out immediately that it's been left. Once frozen, it couldn't, and would keep polling its
  // services.
  return <ScreenInUse value={isFocused && wasDrawn}>{children}</ScreenInUse>;
};
