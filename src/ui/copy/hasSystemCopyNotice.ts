import { Platform } from "react-native";

/** Android does since its version 13. */
export const hasSystemCopyNotice = Platform.OS === "android" && Platform.Version >= 33;
