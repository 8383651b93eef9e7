import { useLayoutEffect, useState, type ReactNode } from "react";
import { Animated, Easing, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { nativeDriver } from "../motion/nativeDriver";
import { Layer } from "./Layer";

type Props = {
  visible: boolean;
  /** For screen readers. Usually the title. */
  label?: string;
  onRequestClose: () => void;
  /** Style of the backdrop. Without it, the screen below shows through. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/** Covers the whole screen with content that fades in. It disappears without fading out. */
export const CustomModalWithAnimation = ({ visible, ...rest }: Props) =>
  visible ? <FadingIn {...rest} /> : null;

function FadingIn({ label, onRequestClose, style, children }: Omit<Props, "visible">) {
  const [opacity] = useState(() => new Animated.Value(0));
  // A layout effect, since React repeats only those when a covered screen comes back.
  useLayoutEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: 1,
      duration: 200,
      easing: Easing.bezier(0.28, 0, 0.63, 1),
      useNativeDriver: nativeDriver,
    });
    fade.start();
    return () => fade.stop();
  }, [opacity]);
  return (
    <Layer label={label} onBack={onRequestClose}>
      {style && <View testID="custom-modal-backdrop" style={[StyleSheet.absoluteFill, style]} />}
      <Animated.View style={[StyleSheet.absoluteFill, { opacity }]}>{children}</Animated.View>
    </Layer>
  );
}
