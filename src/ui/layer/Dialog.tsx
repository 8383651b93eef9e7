import { memo, useLayoutEffect, useState, type ReactNode } from "react";
import {
  Animated,
  Pressable,
  StyleSheet,
  View,
  type StyleProp,
  type ViewStyle,
} from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useKeyboardCover } from "../keyboard/useKeyboardCover";
import { ScrollWithArrow } from "../layout/ScrollWithArrow";
import { RADIUS } from "../measures/measures";
import { nativeDriver } from "../motion/nativeDriver";
import { Layer } from "./Layer";

type DialogProps = {
  visible: boolean;
  /** For screen readers. Usually the title. */
  label: string;
  onBack: () => void;
  /** Called for a tap outside the card. Without it, such a tap does nothing. */
  onPressOutside?: () => void;
  /** Overrides the card's own style, such as its width. */
  cardStyle?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  /**
   * Above the content, for what must stay in view, such as who is asking. Titles belong in `children`, where they can
   * scroll.
   */
  head?: ReactNode;
  /** Below the content and always in view. */
  buttons?: ReactNode;
  /** How long the user must not have tapped before the dialog can be used, if not the default. */
  shieldMs?: number;
  children: ReactNode;
};

const FADE_MS = 200;

/** A card in the middle of the screen over a dimmed backdrop. Fades in and out, and scrolls if it's too tall. */
export function Dialog({
  visible,
  label,
  onBack,
  onPressOutside,
  cardStyle,
  contentStyle,
  head,
  buttons,
  shieldMs,
  children,
}: DialogProps) {
  const { isDrawn, opacity } = useFade(visible);
  const keyboard = useKeyboardCover(visible);
  const { colorMode, colorScheme } = useColorMode();
  if (!isDrawn) return null;
  return (
    <Layer label={label} onBack={onBack} leaving={!visible} shieldMs={shieldMs}>
      <Animated.View style={[styles.layer, { opacity, paddingBottom: EDGE + keyboard }]}>
        <Pressable
          aria-hidden
          tabIndex={-1}
          testID="dialog-backdrop"
          onPress={onPressOutside}
          style={[StyleSheet.absoluteFill, styles.backdrop, colorMode === "dark" && styles.darker]}
        />
        <View
          style={[
            styles.card,
            { backgroundColor: colorScheme.bgModal, borderColor: colorScheme.modalDivider },
            cardStyle,
          ]}
        >
          <LastShown hold={!visible}>
            {head && <View style={styles.head}>{head}</View>}
            <ScrollWithArrow style={styles.scroll} contentStyle={[styles.content, contentStyle]}>
              {children}
            </ScrollWithArrow>
            {buttons && <View style={styles.buttons}>{buttons}</View>}
          </LastShown>
        </View>
      </Animated.View>
    </Layer>
  );
}

/** Keeps the last content while a dialog fades out, since its text is often gone by then. */
const LastShown = memo(
  function LastShown({ children }: { hold: boolean; children: ReactNode }) {
    return children;
  },
  (_, next) => next.hold,
);

function useFade(visible: boolean) {
  const [opacity] = useState(() => new Animated.Value(0));
  const [isDrawn, setIsDrawn] = useState(visible);
  if (visible && !isDrawn) setIsDrawn(true);
  // A layout effect, since React repeats only those when a covered screen comes back.
  useLayoutEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: visible ? 1 : 0,
      duration: FADE_MS,
      useNativeDriver: nativeDriver,
    });
    fade.start(({ finished }) => finished && !visible && setIsDrawn(false));
    return () => fade.stop();
  }, [visible, opacity]);
  return { isDrawn, opacity };
}

const EDGE = 24;
const PADDING = 20;

const styles = StyleSheet.create({
  layer: { flex: 1, alignItems: "center", justifyContent: "center", padding: EDGE },
  backdrop: { backgroundColor: "rgba(0, 0, 0, 0.5)" },
  darker: { backgroundColor: "rgba(0, 0, 0, 0.7)" },
  card: {
    width: "100%",
    maxWidth: 400,
    maxHeight: "100%",
    borderWidth: 1,
    borderRadius: RADIUS.dialog,
    overflow: "hidden",
  },
  head: { padding: PADDING, paddingBottom: 0 },
  scroll: { minHeight: 60 },
  content: { gap: 12, padding: PADDING, paddingBottom: 12 },
  // Unlike the content's padding, the space above the buttons doesn't scroll away.
  buttons: { gap: 8, padding: PADDING, paddingTop: 8 },
});
