import { Platform } from "react-native";

/** For `useNativeDriver` of `Animated`: the browser has no such driver and would warn. */
export const nativeDriver = Platform.OS !== "web";
