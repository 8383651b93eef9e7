import { allowScreenCaptureAsync, preventScreenCaptureAsync } from "expo-screen-capture";
import type { ScreenGuard } from "./types";

export const screenGuard = {
  setSecure: (isSecure) => (isSecure ? preventScreenCaptureAsync() : allowScreenCaptureAsync()),
} satisfies ScreenGuard;
