/*
 * Hands URLs to the system through `Linking` and passes its rejections on.
 */
import { Linking } from "react-native";
import type { ExternalLinks } from "./types";

export const externalLinks = {
  open: async (url) => {
    await Linking.openURL(url);
  },
  canOpen: (url) => Linking.canOpenURL(url),
} satisfies ExternalLinks;
