import { BackHandler } from "react-native";
import type { SystemBack } from "./types";

export const systemBack = {
  onBack: (listener) => {
    const subscription = BackHandler.addEventListener("hardwareBackPress", listener);
    return () => subscription.remove();
  },
} satisfies SystemBack;
