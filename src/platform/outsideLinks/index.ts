import { Linking } from "react-native";
import type { OutsideLinks } from "./types";

export const outsideLinks = {
  open: async (url) => {
    await Linking.openURL(url);
  },
  canOpen: (url) => Linking.canOpenURL(url),
} satisfies OutsideLinks;
