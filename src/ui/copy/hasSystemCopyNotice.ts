import { Platform } from "react-native";

/** Android shows its own notice since version 13. */
export const hasSystemCopyNotice = Platform.OS === "android" && Platform.Version >= 33;
