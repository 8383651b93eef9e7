import type { FittedText as Contract } from "./FittedText.types";
import { Text } from "./Text";

export const FittedText: Contract = ({ style, align = "left", ...rest }) => (
  <Text
    {...rest}
    numberOfLines={1}
    adjustsFontSizeToFit
    minimumFontScale={0.3}
    style={[{ flexShrink: 1, textAlign: align }, style]}
  />
);
