import { Linking } from "react-native";
import type { DeepLinks } from "./types";

export const deepLinks = {
  launchLink: async () => (await Linking.getInitialURL()) ?? undefined,
  onLink: (listener) => {
    const subscription = Linking.addEventListener("url", ({ url }) => listener(url));
    return () => subscription.remove();
  },
} satisfies DeepLinks;
