import { Platform } from "react-native";

/** Android 13 and later show their own notice. */
export const hasSystemCopyNotice = Platform.OS === "android" && Platform.Version >= 33;
