import { Linking } from "react-native";
import type { Links } from "./types";

export const links = {
  launchLink: async () => (await Linking.getInitialURL()) ?? undefined,
  onLink: (listener) => {
    const subscription = Linking.addEventListener("url", ({ url }) => listener(url));
    return () => subscription.remove();
  },
} satisfies Links;
