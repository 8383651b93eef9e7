import { Linking } from "react-native";
import type { SystemSettings } from "./types";

export const systemSettings = {
  canOpen: true,
  open: () => Linking.openSettings(),
} satisfies SystemSettings;
