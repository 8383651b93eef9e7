import type { ComponentType, Ref } from "react";
import type { TextInput, TextInputProps } from "react-native";

type Props = TextInputProps & { ref?: Ref<TextInput> };

/** A text input for forms that may correct what the user types, such as "1,5" to "1.5". */
export type CorrectableInput = ComponentType<Props>;
