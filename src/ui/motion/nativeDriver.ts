import { Platform } from "react-native";

/** For `useNativeDriver` of `Animated`. Browsers have no such driver, and `Animated` would log a warning. */
export const nativeDriver = Platform.OS !== "web";
