// Keeps secrets out of screenshots and recordings. The device has a single switch for the whole screen, so it stays on
// until the last component that needs it is unmounted.
import { useEffect } from "react";
import { View, type ViewProps } from "react-native";
import { screenGuard } from "@/platform/screenGuard";

let holders = 0;

/** If the device can't block screenshots, the screen is shown anyway. */
const apply = () => void screenGuard.setSecure(holders > 0).catch(() => undefined);

export function retainScreenSecure(): void {
  holders += 1;
  apply();
}

export function releaseScreenSecure(): void {
  holders = Math.max(0, holders - 1);
  apply();
}

export const useSecureScreen = (): void =>
  useEffect(() => {
    retainScreenSecure();
    return releaseScreenSecure;
  }, []);

/** A `View` that blocks screenshots while it's mounted. */
export function ScreenGuard(props: ViewProps) {
  useSecureScreen();
  return <View {...props} />;
}
