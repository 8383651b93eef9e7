import { useIsFocused } from "@react-navigation/native";
import { Suspense, use, useDeferredValue, useEffect, useState, type ReactNode } from "react";
import { enableScreens } from "react-native-screens";
import { SecretsShown } from "@/security/lock/shownSecret";
import { Shield } from "@/ui/layer/Shield";
import { ScreenInUse, useIsInUse } from "@/ui/navigation/screenUse";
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
  const isInUse = useDeferredValue(useIsInUse() && isFocused, false);
  // It is held only after it has been drawn out of use: else it would never hear of that, and go on asking its services.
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
      {/* A browser shows the next screen at once, under a finger that may come down again. */}
      {isFocused && <Shield />}
    </>
  );
};
