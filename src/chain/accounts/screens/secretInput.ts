import type { TextInputProps } from "react-native";

/**
 * For fields where users type keys or words of a recovery phrase. Without these settings, keyboards and browsers may
 * learn the text, offer to save it, or send it to a spell checker.
 */
export const secretInput = {
  autoCapitalize: "none",
  autoComplete: "off",
  autoCorrect: false,
  importantForAutofill: "no",
  spellCheck: false,
  textContentType: "none",
} satisfies TextInputProps;
