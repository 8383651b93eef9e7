import { useIsFocused } from "@react-navigation/native";
import { Suspense, use, useDeferredValue, useEffect, useState, type ReactNode } from "react";
import { enableScreens } from "react-native-screens";
import { SecretsShown } from "@/security/lock/shownSecret";
import { Shield } from "@/ui/layer/Shield";
import { ScreenInUse, useIsInUse } from "@/ui/navigation/screenUse";
import type { CoveredScreen as Contract } from "./CoveredScreen.types";

// Hides inactive tabs. Otherwise, they'd stay underneath the active one, and the keyboard focus would move through
// them.
enableScreens(true);

const never = new Promise<never>(() => undefined);

function Held({ held, children }: { held: boolean; children: ReactNode }) {
  if (held) use(never);
  return children;
}

/** Suspends covered screens: while a component waits for a promise, React hides it and doesn't rerender it. */
export const CoveredScreen: Contract = ({ children, staysLive = false }) => {
  const isFocused = useIsFocused();
  const areSecretsShown = use(SecretsShown);
  const isInUse = useDeferredValue(useIsInUse() && isFocused, false);
  // The screen is suspended only after it has rendered as no longer in use. Otherwise, it wouldn't notice that the user
  // has left it, and would keep polling its services.
  const isLeft = !isFocused && !isInUse;
  const [isHeld, setIsHeld] = useState(false);
  useEffect(() => {
    if (!isLeft) return undefined;
    const timer = setTimeout(() => setIsHeld(true));
    return () => {
      clearTimeout(timer);
      setIsHeld(false);
    };
  }, [isLeft]);
  return (
    <>
      <Suspense fallback={null}>
        <Held held={isLeft && isHeld && !staysLive}>
          <SecretsShown value={areSecretsShown && isFocused}>
            <ScreenInUse value={isInUse}>{children}</ScreenInUse>
          </SecretsShown>
        </Held>
      </Suspense>
      {/* A browser shows the next screen immediately, so the second half of a double tap could land on it. */}
      {isFocused && <Shield />}
    </>
  );
};
