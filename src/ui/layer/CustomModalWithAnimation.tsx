import { useEffect, useState, type ReactNode } from "react";
import { Animated, Easing, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { nativeDriver } from "../motion/nativeDriver";
import { Layer } from "./Layer";

type Props = {
  visible: boolean;
  /** What a screen reader calls it: usually its title. */
  label?: string;
  onRequestClose: () => void;
  /** The look of the ground behind the content; without it the screen below shows through. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/** Covers the whole screen with content that fades in; it goes at once. */
export const CustomModalWithAnimation = ({ visible, ...rest }: Props) =>
  visible ? <FadingIn {...rest} /> : null;

function FadingIn({ label, onRequestClose, style, children }: Omit<Props, "visible">) {
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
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
