import type { ComponentType, Ref } from "react";
import type { TextInput, TextInputProps } from "react-native";

type Props = TextInputProps & { ref?: Ref<TextInput> };

/** A text input whose form may keep another text than the one that was typed, such as "1.5" for "1,5". */
export type CorrectableInput = ComponentType<Props>;
