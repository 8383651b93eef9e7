import { Appearance } from "react-native";
import type { SystemColors } from "./types";

export const systemColors = {
  current: () => {
    const scheme = Appearance.getColorScheme();
    return scheme === "light" || scheme === "dark" ? scheme : undefined;
  },
  onChange: (listener) => {
    const subscription = Appearance.addChangeListener(listener);
    return () => subscription.remove();
  },
} satisfies SystemColors;
