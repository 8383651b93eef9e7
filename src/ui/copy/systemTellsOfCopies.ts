import { Platform } from "react-native";

/** Android does since its version 13. */
export const systemTellsOfCopies = Platform.OS === "android" && Platform.Version >= 33;
