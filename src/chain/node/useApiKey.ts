import { useEffect } from "react";
import { ensureDeviceKey } from "./legacyNodeClient";

/** Mounted once, by the stack of screens: a new installation gets its device key before it needs one. */
export function useApiKey(): void {
  useEffect(() => void ensureDeviceKey(), []);
}
