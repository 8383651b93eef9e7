import { useEffect } from "react";
import { ensureDeviceKey } from "./legacyNodeClient";

/** Gets a new installation its device key before it's needed. Used once, by `AppStack`. */
export function useApiKey(): void {
  useEffect(() => void ensureDeviceKey(), []);
}
