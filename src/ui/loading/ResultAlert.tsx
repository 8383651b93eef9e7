import { type ReactNode, useEffect, useState } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";

/** Leaves time for the page's title to get the focus. */
const DELAY_MS = 500;

type Props = { children: ReactNode; style?: StyleProp<ViewStyle> };

/**
 * For the result at the top of a new page. Some screen readers don't read out an alert that's there from the start, so
 * they only find this one's content a moment later.
 */
export function ResultAlert({ children, style }: Props) {
  const [isExposed, setIsExposed] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsExposed(true), DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View role="alert" accessibilityLiveRegion="polite">
      <View aria-hidden={!isExposed} style={style}>
        {children}
      </View>
    </View>
  );
}
