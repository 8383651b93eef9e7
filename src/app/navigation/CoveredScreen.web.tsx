import { useIsFocused } from "@react-navigation/native";
import { Suspense, use, useEffect, useState, type ReactNode } from "react";
import { enableScreens } from "react-native-screens";
import { SecretsShown } from "@/security/lock/shownSecret";
import { Shield } from "@/ui/layer/Shield";
import type { CoveredScreen as Contract } from "./CoveredScreen.types";

// Without it the tabs that are not in use lie under the one that is, and the keyboard wanders through them.
enableScreens(true);

const never = new Promise<never>(() => undefined);

function Held({ held, children }: { held: boolean; children: ReactNode }) {
  if (held) use(never);
  return children;
}

/** What waits for something is hidden by React and left alone until that comes. */
export const CoveredScreen: Contract = ({ children, staysLive = false }) => {
  const isFocused = useIsFocused();
  const areSecretsShown = use(SecretsShown);
  // It is held only after it has been drawn without the focus: else it would never hear that it has lost it, and
  // go on asking its services.
  const [hasLostFocus, setHasLostFocus] = useState(false);
  useEffect(() => {
    if (isFocused) return undefined;
    const timer = setTimeout(() => setHasLostFocus(true));
    return () => {
      clearTimeout(timer);
      setHasLostFocus(false);
    };
  }, [isFocused]);
  return (
    <>
      <Suspense fallback={null}>
        <Held held={!isFocused && hasLostFocus && !staysLive}>
          <SecretsShown value={areSecretsShown && isFocused}>{children}</SecretsShown>
        </Held>
      </Suspense>
      {/* A browser shows the next screen at once, under a finger that may come down again. */}
      {isFocused && <Shield />}
    </>
  );
};
