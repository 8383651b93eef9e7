import type { TextInputProps } from "react-native";

/**
 * For fields that take words of a recovery phrase or keys. Keyboards and browsers learn what is typed, offer to
 * save it, or send it away to have its spelling checked.
 */
export const secretInput = {
  autoCapitalize: "none",
  autoComplete: "off",
  autoCorrect: false,
  importantForAutofill: "no",
  spellCheck: false,
  textContentType: "none",
} satisfies TextInputProps;
