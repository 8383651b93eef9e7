// Keeps secrets out of screenshots and recordings. The device knows one switch for the whole screen: it stays
// on until the last one that needs it has gone.
import { useEffect } from "react";
import { View, type ViewProps } from "react-native";
import { screenGuard } from "@/platform/screenGuard";

let holders = 0;

/** A device that can't do it shows the screen all the same. */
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

/** Laid out like a plain container. */
export function ScreenGuard(props: ViewProps) {
  useSecureScreen();
  return <View {...props} />;
}
