import { useState, type ComponentProps } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { TextField } from "@/ui/fields/TextField";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { useSecureScreen } from "./lock/ScreenGuard";

/** Masked until the user presses the eye icon. While the password is visible, screenshots are blocked. */
export function PasswordField({ style, ...rest }: ComponentProps<typeof TextField>) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const [isHidden, setIsHidden] = useState(true);
  const name = rest["aria-label"] ?? rest.placeholder;
  const action = t(isHidden ? "own:password.show" : "own:password.hide");
  return (
    <View>
      <TextField
        aria-label={name}
        autoCapitalize="none"
        autoCorrect={false}
        secureTextEntry={isHidden}
        {...rest}
        style={[styles.besideEye, style]}
      />
      <IconTouch
        aria-label={name ? `${name}: ${action}` : action}
        style={styles.eye}
        onPress={() => setIsHidden(!isHidden)}
      >
        <LineIcon name={isHidden ? "eyeOff" : "eye"} size={20} color={colorScheme.grayPrimary} />
      </IconTouch>
      {!isHidden && <Guard />}
    </View>
  );
}

function Guard() {
  useSecureScreen();
  return null;
}

const styles = StyleSheet.create({
  besideEye: { paddingRight: TOUCH_SIZE },
  eye: { position: "absolute", top: 0, right: 0 },
});
