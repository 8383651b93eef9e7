import { useState } from "react";
import { Pressable, type StyleProp, type ViewStyle } from "react-native";

type Props = { testID: string; onPress?: () => void; style: StyleProp<ViewStyle> };

const DEAF_MS = 500;

/** The dimmed screen beside a sheet or a card. It takes no press that is the second half of a double one. */
export function Beside({ testID, onPress, style }: Props) {
  const [openedAt] = useState(Date.now);
  return (
    <Pressable
      aria-hidden
      tabIndex={-1}
      testID={testID}
      // The clock may have been set back meanwhile.
      onPress={() => Math.abs(Date.now() - openedAt) > DEAF_MS && onPress?.()}
      style={style}
    />
  );
}
